' Reads JSON and writes it again, indented: scripts/run examples/json.bas file.json
enum Kind
    ISNULL
    ISBOOLEAN
    ISNUMBER
    ISTEXT
    ISLIST
    ISOBJECT
end enum

' A value; the members of lists and objects are chained.
type Value
    declare destructor()
    declare sub add(member as Value ptr)
    declare function find(key as string) as Value ptr
    declare sub show(indent as integer = 0)
    as Kind kind
    as string key, text
    as double number
    as Value ptr first, last, sibling
end type

destructor Value()
    dim as Value ptr member = first
    while member
        dim as Value ptr following = member->sibling
        delete member
        member = following
    wend
end destructor

sub Value.add(member as Value ptr)
    if last then last->sibling = member else first = member
    last = member
end sub

function Value.find(key as string) as Value ptr
    dim as Value ptr member = first
    while member andalso member->key <> key
        member = member->sibling
    wend
    return member
end function

function quoted(text as string) as string
    dim as string result = chr(34)
    for i as integer = 0 to len(text) - 1
        select case text[i]
        case asc(!"\""), asc("\") : result &= "\" & chr(text[i])
        case 10                   : result &= "\n"
        case is < 32              : result &= "\u" & hex(text[i], 4)
        case else                 : result &= chr(text[i])
        end select
    next
    return result & chr(34)
end function

sub Value.show(indent as integer)
    select case as const kind
    case ISNULL    : print "null";
    case ISBOOLEAN : print iif(number, "true", "false");
    case ISNUMBER  : print str(number);
    case ISTEXT    : print quoted(text);
    case else
        print iif(kind = ISLIST, "[", "{");
        dim as Value ptr member = first
        while member
            print
            print space(indent + 2);
            if kind = ISOBJECT then print quoted(member->key); ": ";
            member->show(indent + 2)
            if member->sibling then print ",";
            member = member->sibling
        wend
        if first then print : print space(indent);
        print iif(kind = ISLIST, "]", "}");
    end select
end sub

type Parser
    declare constructor(text as string)
    declare function parse() as Value ptr
    as string problem
private:
    declare sub fail(expected as string)
    declare function upcoming() as string
    declare function accept(text as string) as boolean
    declare function parsevalue() as Value ptr
    declare function parsetext() as string
    declare sub parsemembers(parent as Value ptr, closing as string)
    as string source
    as integer place
end type

constructor Parser(text as string)
    source = text
    place = 1
end constructor

' Only the first problem counts.
sub Parser.fail(expected as string)
    if problem = "" then problem = "expected " & expected & " at character " & place
    place = len(source) + 1
end sub

function Parser.upcoming() as string
    while instr(!" \t\r\n", mid(source, place, 1))
        place += 1
    wend
    return mid(source, place, 1)
end function

function Parser.accept(text as string) as boolean
    upcoming()
    if mid(source, place, len(text)) <> text then return false
    place += len(text)
    return true
end function

function Parser.parsetext() as string
    dim as string result
    if not accept(chr(34)) then fail("a text")
    do
        dim as string letter = mid(source, place, 1)
        place += 1
        select case letter
        case chr(34)
            return result
        case ""
            fail("a quote")
            return result
        case "\"
            letter = mid(source, place, 1)
            place += 1
            select case letter
            case "n" : result &= !"\n"
            case "t" : result &= !"\t"
            case "u"
                result &= chr(valint("&h" & mid(source, place, 4)))
                place += 4
            case else : result &= letter
            end select
        case else
            result &= letter
        end select
    loop
end function

sub Parser.parsemembers(parent as Value ptr, closing as string)
    if accept(closing) then exit sub
    do
        dim as string key
        if parent->kind = ISOBJECT then
            key = parsetext()
            if not accept(":") then fail("':'")
        end if
        dim as Value ptr member = parsevalue()
        member->key = key
        parent->add(member)
    loop while accept(",")
    if not accept(closing) then fail("',' or '" & closing & "'")
end sub

function Parser.parsevalue() as Value ptr
    dim as Value ptr result = new Value
    select case upcoming()
    case "{"
        place += 1
        result->kind = ISOBJECT
        parsemembers(result, "}")
    case "["
        place += 1
        result->kind = ISLIST
        parsemembers(result, "]")
    case chr(34)
        result->kind = ISTEXT
        result->text = parsetext()
    case "0" to "9", "-"
        result->kind = ISNUMBER
        dim as integer start = place
        while instr("0123456789+-.eE", mid(source, place, 1))
            place += 1
        wend
        result->number = val(mid(source, start, place - start))
    case else
        if accept("true") then
            result->kind = ISBOOLEAN
            result->number = 1
        elseif accept("false") then
            result->kind = ISBOOLEAN
        elseif not accept("null") then
            fail("a value")
        end if
    end select
    return result
end function

function Parser.parse() as Value ptr
    dim as Value ptr result = parsevalue()
    if upcoming() <> "" then fail("the end")
    return result
end function

function readfile(path as string) as string
    dim as integer file = freefile
    if open(path for binary access read as #file) <> 0 then return ""
    dim as string text = space(lof(file))
    get #file, , text
    close #file
    return text
end function

sub demonstrate(text as string)
    dim as Parser reader = Parser(text)
    dim as Value ptr tree = reader.parse()
    if reader.problem <> "" then
        print reader.problem
    else
        tree->show()
        print
    end if
    delete tree
end sub

if command(1) <> "" then
    demonstrate(readfile(command(1)))
    end
end if
demonstrate("{""title"":""Zephyr \u0026 Co"",""tags"":[""wind"",""west"",[]],""speed"":{""min"":-0.5,""max"":12e1},""calm"":false,""storm"":null}")
demonstrate("[1, 2, {""open"": true]")
