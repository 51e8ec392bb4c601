# The PLAY of docs/old-basic.md: its notes have the right length and pitch.
. "$ROOT/tests/driver/expect.bash"

python3 "$ROOT/tests/manual.py" docs/old-basic.md play.bas >play.bas || fail "no play.bas"
cat >song.bas <<'END'
DECLARE SUB PLAY (TUNE$)
PLAY "O5 L8": PLAY "MB T120 o3 a A4 P4 > C#2. < B- L16 F+"
END
"$ZQC" -lang qb -exx song.bas play.bas || fail "not compiled"
printf '#!/bin/sh\nmv $2 played.wav\n' >aplay     # the second tune is the one that stays
chmod +x aplay
PATH=$PWD:$PATH ./song || fail "exit code $?"

python3 - <<'END' || fail "wrong notes"
import re, wave
with wave.open("played.wav") as file:
    rate, samples = file.getframerate(), file.readframes(file.getnframes())
end = 0
for seconds, hertz in (0.25, 440), (0.5, 440), (0.5, 0), (1.5, 554), (0.25, 466), (0.125, 370):
    start, end = end, end + round(rate * seconds)
    waves = len(re.findall(rb"[\x00-\x80][\x81-\xff]", samples[start:end]))
    # The last eighth of each note is silent.
    assert abs(waves - hertz * seconds * 7 / 8) <= 1, (seconds, hertz, waves)
    assert set(samples[end - rate // 100:end]) == {128}
assert end == len(samples)
END
