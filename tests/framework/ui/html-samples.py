"""Prints, as JSON, the samples of Python's own HTML parser and what that parser reads in them.

Each entry is [text, reading]. The reading is null outside the subset that notices are written in, "unclosed" where an element never
ends, and else the tags, entities and runs of text in their order.
"""
import ast, html.parser, importlib.util, json, random, re

NAME = r"[A-Za-z_]\w*"
SUBSET = re.compile(rf'(?:[^<&]|&{NAME};|</{NAME}\s*>|<{NAME}(?:\s+{NAME}\s*=\s*"[^"&]*")*\s*/?>)*', re.ASCII)


class Reader(html.parser.HTMLParser):
    CDATA_CONTENT_ELEMENTS = RCDATA_CONTENT_ELEMENTS = ()       # notices know no element with rules of its own

    def __init__(self):
        super().__init__(convert_charrefs=False)
        self.read, self.open, self.repeats = [], [], False

    def tag(self, name, attributes, end):
        self.repeats |= len(dict(attributes)) < len(attributes)
        self.read.append("<" + name + "".join(f" {key}={value}" for key, value in attributes) + end)

    def handle_starttag(self, name, attributes):
        self.tag(name, attributes, ">")
        self.open.append(name)

    def handle_startendtag(self, name, attributes):
        if self.open[-1:] == [name]:
            self.read.append(f"</{self.open.pop()}>")
        else:
            self.tag(name, attributes, "/>")

    def handle_endtag(self, name):
        self.handle_startendtag(name, [])                       # a notice doesn't tell the two apart

    def handle_entityref(self, name):
        self.read.append(f"&{name};")

    def handle_data(self, text):
        self.read.append(text[0] + re.sub(r"[ \t\r\n]", "", text[1:]))


def reading(text):
    tags = set(re.findall(rf"</?({NAME})", text))
    if not SUBSET.fullmatch(text) or len({t.lower() for t in tags}) < len(tags) or "plaintext" in tags:
        return None
    reader = Reader()
    reader.feed(text)
    reader.close()
    return None if reader.repeats else "unclosed" if reader.open else reader.read


with open(importlib.util.find_spec("test.test_htmlparser").origin, encoding="utf-8") as file:
    texts = {node.value for node in ast.walk(ast.parse(file.read())) if isinstance(node, ast.Constant) and isinstance(node.value, str)}
samples = sorted(t for t in texts if re.search("[<&]", t) and not re.search("[\v\ud800-\udfff]", t))

# Few of them are whole documents, and most hold one thing that notices don't know: so their tags are also nested at random.
pieces = sorted({p for t in samples for p in re.findall(r"<[^<>]*>|&\w+;|[^<>&]+", t) if reading(p)})
random.seed(1)

def nested(depth):
    text = ""
    for piece in random.choices(pieces, k=random.randint(1, 3)):
        text += piece
        if reading(piece) == "unclosed":
            text += (nested(depth - 1) if depth else "") + "</" + re.match(f"<({NAME})", piece)[1] + ">"
    return text

print(json.dumps([[text, reading(text)] for text in samples + pieces + [nested(4) for _ in range(300)]]))
