"""tables.py FOLDER little|big gbk|utf8 script|raw KEY ROWS: writes a data set, scrambled with KEY unless that is 0, and expected.lua
with what it holds. Table 0 has every kind of field and an index, table 1 is empty."""
import random
import struct
import sys
from xml.sax.saxutils import quoteattr

folder, order, encoding, form, key, rows = sys.argv[1:7]
end = "<" if order == "little" else ">"
random.seed(5)
NUMBERS = {"int8": "b", "int16": "h", "int32": "i", "int64": "q", "uint8": "B", "uint16": "H", "uint32": "I", "uint64": "Q",
           "float": "f", "double": "d"}
variable = bytearray()


def pack(kind, *values):
    return struct.pack(end + kind * len(values), *values)


def number(kind):
    if kind in "fd":
        return random.randint(-1000, 1000) / 8
    bits = 8 * struct.calcsize("<" + kind)
    return random.randint(0, 2 ** min(bits, 53) - 1) if kind.isupper() else random.randint(-2 ** min(bits - 1, 52), 2 ** min(bits - 1, 52) - 1)


def text(value):
    at = len(variable)
    variable.extend(value.encode("gbk" if encoding == "gbk" else "utf-8") + b"\0")
    return pack("I", at)


def word():
    return random.choice(["", "plain", "中文名字", "a,b", "长" * 30]) + str(random.randint(0, 99))


def record(fields):
    data, shown = b"", {}
    for name, kind, count, pointer in fields:
        if kind.startswith("T"):
            kind = NUMBERS[kind[1:-5].lower()]
            values = [number(kind) for _ in range(random.randint(0, 3))]
            data += pack("i", len(variable))
            variable.extend(pack("i", len(values)) + pack(kind, *values))
            shown[name] = {"count": len(values), "data": dict(enumerate(values))}
        elif kind == "string" or pointer:
            values = [word() for _ in range(max(count, 1))]
            data += b"".join(map(text, values))
            shown[name] = dict(enumerate(values)) if count > 1 else values[0]
        else:
            values = [number(NUMBERS[kind]) for _ in range(max(count, 1))]
            data += pack(NUMBERS[kind], *values)
            shown[name] = dict(enumerate(values)) if count > 1 else values[0]
    return data, shown


def lua(value):
    if isinstance(value, dict):
        return "{" + ",".join("[%s]=%s" % (lua(k), lua(v)) for k, v in value.items()) + "}"
    return '"%s"' % value if isinstance(value, str) else repr(value)


every = [("n_" + kind, kind, 1, 0) for kind in NUMBERS] + [("l_" + kind, "T" + kind.capitalize() + "Array", 1, 0) for kind in NUMBERS if kind != "int8"]
every += [("text", "string", 1, 0), ("chars", "int8", 1, 1), ("three", "int16", 3, 0), ("texts", "string", 2, 0), ("zero", "double", 0, 0)]
structures = {"Row": every, "Key": [("id", "uint32", 1, 0), ("row", "int32", 1, 0)], "Empty": [("id", "int32", 1, 0)]}


def table(name, records, indexes):
    body = b"".join(data for data, _ in records)
    width = len(body) // max(len(records), 1)
    heads = b"".join(pack("I", 0, sum(map(len, index)), len(index[0]) if index else 0) for index in indexes)
    head = pack("I", 0xFFEEDDBB, 0) + pack("H", len(indexes)) + pack("I", width, len(records)) + b"0123456789abcdef" * 2 + b"\0"
    with open(folder + "/" + name, "wb") as file:
        file.write(head + heads + b"".join(map(b"".join, indexes)) + body + variable)
    return width


made = [record(every) for _ in range(int(rows))]
keys = [record(structures["Key"]) for _ in range(3)]
width = table("rows.bin", made, [[data for data, _ in keys]])
variable.clear()
table("empty.bin", [], [])


class Node:
    count = 0

    def __init__(self, name, properties=(), children=()):
        self.name, self.properties, self.children = name, dict(properties), children

    def xml(self):
        inner = " ".join("%s=%s" % (k, quoteattr(str(v))) for k, v in self.properties.items())
        if form == "script":
            inner += ' _r_nid_="%d" _r_nname_="%s"' % (Node.count, self.name)
            Node.count += 1
        name = "node" if form == "script" else self.name
        return "<%s %s>\n%s</%s>\n" % (name, inner, "".join(child.xml() for child in self.children), name)


common = {"STR_ENCODING": 0 if encoding == "gbk" else 1, "LITTLE_ENDIAN": int(order == "little")}
root = Node("root", (), [
    Node("FileInfo", (), [
        Node("t1", {"FILEID": 1, "BIN_FILE_NAME": "empty.bin", "STRCUT_NAME": "Empty", **common}),
        Node("t0", {"FILEID": 0, "BIN_FILE_NAME": "rows.bin", "STRCUT_NAME": "Row", "RECORD_LEN": width, "INDEX_NAME_0": "Key", **common})]),
    Node("StructDefine", {"note": "中文"}, [
        Node(name, (), [Node("field", {"NAME": n, "FIELD_TYPE": kind, "FIELD_COUNT": count, "IS_POINTER": pointer}) for n, kind, count, pointer in fields])
        for name, fields in structures.items()])])
document = root.xml()
if form == "script":
    document = '<scripts magic="xd107" maxobjid="%d">\n%s</scripts>' % (Node.count - 1, document)
document = ('<?xml version="1.0" encoding="%s"?>\n' % {"gbk": "gb2312", "utf8": "utf-8"}[encoding] + document).encode("gbk" if encoding == "gbk" else "utf-8")
if int(key, 0):
    length, last = len(document), int(key, 0)
    plain = struct.unpack("<%dI" % ((length + 3) // 4), document + b"\0" * (-length % 4))
    words = []
    for p in plain:
        last ^= p
        words.append(last)
    document = struct.pack("<IIb4iI", 0xC9B2F1BA, 1, 1, 0, 0, 0, 0, length) + struct.pack("<%dI" % len(words), *words)
with open(folder + "/set.dsr", "wb") as file:
    file.write(document)
with open(folder + "/expected.lua", "w") as file:
    shown = [{i + 1: row for i, (_, row) in enumerate(records)} for records in (keys, made)]
    file.write("return " + lua({0: {1: {0: shown[0]}, 2: shown[1], "iRecordLen": width}, 1: {1: {}, 2: {}, "iRecordLen": 0}}))
