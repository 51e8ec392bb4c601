# The compiler declares the runtime library's routines as C defines them.
python3 "$ROOT/tests/declared_routines.py"
