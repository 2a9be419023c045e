/*
 * Turns a small subset of HTML into rich text markup in two passes. First parse builds a tree of
 * items by recursive descent: pop_item asks next_token what comes next and pop_tag reads the
 * inside of a tag through next_tag_token. Each token leaves its text in mLexText, which has to be
 * copied before the next token is read. Then content_to_rt and to_richtext call each other down
 * the tree and join the pieces. A syntax error sets failed_ and voids the whole result, while an
 * unknown tag, attribute or symbol costs just a message and its own part.
 */
#include "framework/ui/text/HtmlToRtf.h"

#include "engine/data/text.h"

#include <charconv>
#include <utf8.h>

using namespace engine;

DESCRIBE(Dravo::Script::HtmlItem, Object) { METHODS(is_tag, is_content, is_symbol) }
DESCRIBE(Dravo::Script::HtmlTag, Dravo::Script::HtmlItem) { FIELDS(ident, attributes, content, closed) }
DESCRIBE(Dravo::Script::HtmlContent, Dravo::Script::HtmlItem) { FIELDS(content) }
DESCRIBE(Dravo::Script::HtmlSymbol, Dravo::Script::HtmlItem) { FIELDS(symbol) }
DESCRIBE(Dravo::Script::HtmlBody, Dravo::Script::HtmlItem) { FIELDS(content) }
DESCRIBE(Dravo::Script::HtmlToRtf, Object) {
    VIEWS(Instance)
    FIELDS(mFilePath, mContent, mLexText, mLineNo, mLinePos, mPos, mCurrent)
    OVERLOAD(to_richtext, std::string(const std::string&))
    OVERLOAD(to_richtext, std::string(Ref<Dravo::Script::HtmlItem>))
    OVERLOAD(pop_char, char32_t())
    OVERLOAD(pop_char, char32_t(const std::string&, int, int&))
    METHODS(parse, unpop, next_token, pop_content, pop_symbol, pop_comment, pop_string, next_tag_token, tag_ident, pop_tag, pop_item, error)
    METHODS(content_to_rt, tag_to_richtext, rt_font, rt_font_close, rt_color, rt_size, rt_span, rt_span_close, rt_span_style)
    METHODS(rt_span_style_close, style_pop, font_size, font_color, pop_byte, symbol_to_string, checkHaveContent)
}

namespace Dravo::Script {

// Bounds the recursion of pop_item while reading, and by InsideTag that of the converter.
constexpr int MostOpenElements = 256;  // notices come from outside

static void Line(const std::string& text) { std::puts(text.c_str()); }

static bool Skipped(char32_t c) {  // control and separator characters
    return c <= ' ' || (c >= 0x7f && c <= 0xa0) || c == 0x1680 || (c >= 0x2000 && c <= 0x200a) || c == 0x2028 || c == 0x2029 ||
           c == 0x202f || c == 0x205f || c == 0x3000;
}
// Beyond ASCII this goes by rough ranges: U+4E2D counts as a letter, the dash U+2014 does not. Tag
// and attribute names may therefore hold such letters.
static bool Letter(char32_t c) {
    if (c < 0x80) return std::isalpha(int(c));
    return c >= 0xc0 && !Skipped(c) && !(c >= 0x2000 && c < 0x2c00) && !(c >= 0x3000 && c < 0x3040) && !(c >= 0xff00 && c < 0xff10);
}
static std::optional<int> Whole(const std::string& text) {  // none when it is no 32-bit number
    auto n = ToInteger(text);
    return n && *n == int(*n) ? std::optional(int(*n)) : std::nullopt;
}
// Moves pos behind a whole UTF-8 sequence, not just a byte. At the end pos stays as it is. Broken
// bytes make utf8::next throw.
static char32_t NextLetter(const std::string& text, int& pos) {  // 0 at the end
    if (pos < 0) throw Error("a position before the text");
    if (size_t(pos) >= text.size()) return 0;
    auto at = text.begin() + pos;
    char32_t c = utf8::next(at, text.end());
    pos = int(at - text.begin());
    return c;
}

bool HtmlItem::is_tag() {
    REPLACEABLE(is_tag);
    return false;
}
bool HtmlItem::is_content() {
    REPLACEABLE(is_content);
    return false;
}
bool HtmlItem::is_symbol() {
    REPLACEABLE(is_symbol);
    return false;
}
bool HtmlTag::is_tag() {
    REPLACEABLE(is_tag);
    return true;
}
bool HtmlContent::is_content() {
    REPLACEABLE(is_content);
    return true;
}
bool HtmlSymbol::is_symbol() {
    REPLACEABLE(is_symbol);
    return true;
}

Ref<HtmlToRtf> HtmlToRtf::Instance() {
    REPLACEABLE_STATIC(Instance);
    static Ref<HtmlToRtf> instance;
    if (!instance) instance = New<HtmlToRtf>();
    return instance;
}

// ---- reading -------------------------------------------------------------------------------------------------------------------

int HtmlToRtf::error(const std::string& msg) {
    REPLACEABLE(error, msg);
    Line(Format("{} ({},{}) error: {}", mFilePath, mLineNo, mLinePos, msg));
    // Stays set until the next parse, which then returns none whatever items were read already.
    // Wrong is returned so that a token method can hand it on directly.
    failed_ = true;
    return Wrong;
}

// Line and column only serve the message in error; the reading itself goes by mPos.
void HtmlToRtf::NextLine() {
    ++mLineNo;
    mLinePos = 1;
}
char32_t HtmlToRtf::pop_char() {
    REPLACEABLE(pop_char);
    char32_t c = NextLetter(mContent, mPos);
    // Just the low 16 bits are kept here, so U+1F600 leaves 0xF600; the returned letter is whole.
    mCurrent = char16_t(c);
    return c;
}
void HtmlToRtf::unpop() {
    REPLACEABLE(unpop);
    // Bytes of the form 10xxxxxx continue a letter, so this steps back to its first byte: behind a
    // letter of three bytes mPos goes from 3 to 0. At the start of the text nothing happens.
    while (mPos > 0 && (uint8_t(mContent.at(--mPos)) & 0xc0) == 0x80) {}
}

int HtmlToRtf::next_token() {
    REPLACEABLE(next_token);
    size_t size = mContent.size();
    // mPos stands on the first character of the next token. A "&" or "<" is consumed here, any
    // other character is given back so that pop_content sees it as its first.
    if (mPos >= int(size)) return End;
    char32_t c = pop_char();
    if (c == '&') return pop_symbol();
    if (c != '<') {
        unpop();
        return pop_content();
    }
    // A "<" as the very last character ends the document without an error.
    if (mPos >= int(size)) return End;
    // mPos is behind the "<" here, and the character before the two dashes isn't looked at.
    if (mPos + 3 <= int(size) && mContent.compare(mPos + 1, 2, "--") == 0) return pop_comment();
    return Open;
}

// The first character stays whatever it is; white space after it goes.
int HtmlToRtf::pop_content() {
    REPLACEABLE(pop_content);
    int begin = mPos;
    mLexText.clear();
    while (mPos < int(mContent.size())) {
        int from = mPos;
        char32_t c = pop_char();
        // The test against begin makes sure that at least one character is taken, so the reader
        // moves on with each call.
        if (from != begin && (c == '<' || c == '&')) {
            unpop();
            break;
        }
        if (c == '\n') NextLine();
        else if (c != '\r') ++mLinePos;
        // White space is dropped between words too: " a b" becomes " ab". A gap that has to show
        // is written as a symbol such as "&nbsp;".
        if (from == begin || (c != '\r' && c != '\n' && c != ' ' && c != '\t')) mLexText.append(mContent, from, mPos - from);
    }
    return Text;
}
// Expects mPos right behind the opening character. Of "&amp;x" it starts at 1, finds the ";" at 4,
// leaves "amp" in mLexText and sets mPos to 5. When the end is missing mPos doesn't move.
int HtmlToRtf::ReadUpTo(char end, Token token, const char* missing) {
    size_t at = mContent.find(end, mPos);
    if (at == mContent.npos) return error(missing);
    mLexText = mContent.substr(mPos, at - mPos);
    mLinePos += int(at) + 1 - mPos;
    mPos = int(at) + 1;
    return token;
}
int HtmlToRtf::pop_symbol() {
    REPLACEABLE(pop_symbol);
    // A "&" with no ";" anywhere behind it fails the whole text; otherwise all up to the first ";"
    // becomes the symbol's name, whatever it holds.
    return ReadUpTo(';', Symbol, "syntex error.");
}
// A comment ends the document.
int HtmlToRtf::pop_comment() {
    REPLACEABLE(pop_comment);
    // The search begins at the second dash of the opening, so "<!--->" is already a complete
    // comment.
    size_t end = mContent.find("-->", mPos + 2);
    if (end == mContent.npos) return error("comment syntex error.");
    mPos = int(end) + 3;
    // At the top level what was read so far gets converted. Within an open element pop_item takes
    // this as a missing end and reports an error.
    return End;
}

int HtmlToRtf::pop_string() {
    REPLACEABLE(pop_string);
    // There are no escapes: the next double quote ends the string.
    return ReadUpTo('"', String, "syntex error, string not close.");
}
int HtmlToRtf::tag_ident() {
    REPLACEABLE(tag_ident);
    int begin = mPos;
    while (true) {
        // Unlike a syntax error this leaves parse by an exception, as for "<b" at the end of the
        // text.
        if (mPos >= int(mContent.size())) throw Error("the text ends within a name: " + mContent.substr(begin));
        char32_t c = pop_char();
        // mPos is already behind the character, so mPos - 1 is its own place. A digit may stand
        // anywhere but first: "h1" is one name.
        if (Letter(c) || c == '_' || (mPos - 1 > begin && c >= '0' && c <= '9')) continue;
        unpop();
        break;
    }
    mLexText = mContent.substr(begin, mPos - begin);
    mLinePos += mPos - begin;
    return Ident;
}
int HtmlToRtf::next_tag_token() {
    REPLACEABLE(next_tag_token);
    if (mPos >= int(mContent.size())) return End;  // right behind a token the end of the text also ends the tag
    while (mPos < int(mContent.size())) {
        char32_t c = pop_char();
        if (c == '\n') NextLine();
        else if (c == ' ' || c == '\t') ++mLinePos;
        if (Skipped(c)) continue;
        if (c == '"') return pop_string();
        // These tokens have the value of their character, as in the enum Token.
        if (c == '/' || c == '=' || c == '>') return int(c);
        // A single quote, a bare digit or a "-" can't begin anything in a tag, so attribute values
        // need double quotes.
        if (!Letter(c) && c != '_') break;
        unpop();
        return tag_ident();
    }
    // Reached by such a character, or when just white space was left: "<br/" at the end of the
    // text is accepted, "<br/ " is not.
    return error("syntex error.");
}

Ref<HtmlTag> HtmlToRtf::pop_tag() {
    REPLACEABLE(pop_tag);
    auto tag = New<HtmlTag>();
    // The "<" is already consumed. The first name is that of the tag, each later one has to be
    // followed by "=" and a string. A slash may stand anywhere, so "</p>" and "<p/>" give equal
    // tags.
    for (int token = next_tag_token();; token = next_tag_token()) {
        if (token == Wrong) return {};
        if (token == Slash) tag->closed = true;
        else if (token == Ident && tag->ident.empty()) tag->ident = mLexText;
        else if (token == Ident) {
            // Copied now, since reading the string overwrites mLexText.
            std::string name = mLexText;
            if ((token = next_tag_token()) != Equals || (token = next_tag_token()) != String) {
                // For Wrong the message was already written where the token was read.
                if (token != Wrong) error("syntex error.");
                return {};
            }
            // A repeated attribute throws instead of counting as a syntax error.
            if (tag->attributes.find(name) != tag->attributes.end())
                throw Error(Format("the tag {} has the attribute {} twice", tag->ident, name));
            tag->attributes[name] = mLexText;
        } else if ((token == Close || token == End) && !tag->ident.empty()) return tag;
        else break;
    }
    error("syntex error.");
    return {};
}

Ref<HtmlItem> HtmlToRtf::pop_item() {
    REPLACEABLE(pop_item);
    int token = next_token();
    if (token == Text) {
        auto content = New<HtmlContent>();
        content->content = mLexText;
        return content;
    }
    if (token == Symbol) {
        auto symbol = New<HtmlSymbol>();
        symbol->symbol = mLexText;
        return symbol;
    }
    // End and Wrong both come out as none; failed_ tells the callers which it was.
    auto tag = token == Open ? pop_tag() : Ref<HtmlTag>();
    // A closed tag has no content to read. Whether it ends an element is decided by the caller,
    // which compares the names.
    if (!tag || tag->closed) return tag;
    if (open_ >= MostOpenElements) {
        error("syntex error.");
        return {};
    }
    ++open_;
    Ref<HtmlItem> child;
    // An end of another name is no end but becomes a child. In "<b>a<i>b</b>" the "</b>" goes into
    // the i element, which then runs to the end of the text. Likewise "<br>" without a slash opens
    // an element that needs its "</br>".
    auto ends = [&](Ref<HtmlTag> inner) { return inner && inner->closed && inner->ident == tag->ident; };
    while ((child = pop_item()) && !ends(As<HtmlTag>(child))) tag->content.push_back(child);
    --open_;
    if (child) return tag;
    // The innermost open element reports the error; those around it find failed_ set and stay
    // quiet.
    if (!failed_) error("error syntex tag " + tag->ident + " not closed.");
    return {};
}

Ref<HtmlBody> HtmlToRtf::parse(const std::string& body) {
    REPLACEABLE(parse, body);
    mContent = ValidUtf8(body);
    mPos = 0;
    mLineNo = mLinePos = 1;
    // Needed as well as the decrement in pop_item: an exception in an earlier parse skips that and
    // leaves the count raised.
    open_ = 0;
    mLexText.clear();
    failed_ = false;
    auto all = New<HtmlBody>();
    while (auto item = pop_item()) all->content.push_back(item);
    // Items read before an error are thrown away, so there is no partial result.
    return failed_ ? Ref<HtmlBody>() : all;
}

// ---- converting ----------------------------------------------------------------------------------------------------------------

std::string HtmlToRtf::to_richtext(const std::string& html) {
    REPLACEABLE(to_richtext, html);
    auto body = parse(html);
    return body ? content_to_rt(body->content) : "";
}
std::string HtmlToRtf::to_richtext(Ref<HtmlItem> item) {
    REPLACEABLE(to_richtext, item);
    if (item && item->is_content()) return As<HtmlContent>(item)->content;
    if (item && item->is_symbol()) return symbol_to_string(As<HtmlSymbol>(item)->symbol);
    if (item && item->is_tag()) return tag_to_richtext(As<HtmlTag>(item));
    // Null ends here, and so does an HtmlBody, which is none of the three kinds; its content goes
    // to content_to_rt directly.
    Line("Invalid html style.");
    return "";
}
std::string HtmlToRtf::content_to_rt(const List<Ref<HtmlItem>>& content) {
    REPLACEABLE(content_to_rt, content);
    std::string all;
    for (auto& item : content) all += to_richtext(item);
    return all;
}

std::string HtmlToRtf::symbol_to_string(const std::string& symbol) {
    REPLACEABLE(symbol_to_string, symbol);
    static const std::map<std::string, std::string> texts = {{"amp", "&"},  {"lt", "<"},   {"gt", ">"},  {"quot", "\""},
                                                             {"nbsp", " "}, {"ensp", " "}, {"emsp", " "}};
    auto i = texts.find(symbol);
    if (i != texts.end()) return i->second;
    // Names are case-sensitive, and numeric symbols such as "#39" aren't known: they add nothing
    // to the text.
    Line("invalid symbol :" + symbol);
    return "";
}

// A script can put a tag inside itself.
struct InsideTag {
    static inline int depth = 0;
    InsideTag() {
        // Checked before counting: a constructor that throws gets no destructor call, so the depth
        // stays balanced. checkHaveContent counts here as well, on top of the tag_to_richtext that
        // called it.
        if (depth > MostOpenElements) throw Error("tags nested too deeply");
        ++depth;
    }
    ~InsideTag() { --depth; }
};

std::string HtmlToRtf::tag_to_richtext(Ref<HtmlTag> tag) {
    REPLACEABLE(tag_to_richtext, tag);
    const InsideTag inside;
    const std::string& name = tag->ident;
    if (name == "font" || name == "span") {  // step by step: each may write messages
        bool font = name == "font";
        std::string all = font ? rt_font(tag) : rt_span(tag);
        all += content_to_rt(tag->content);
        return all + (font ? rt_font_close(tag) : rt_span_close(tag));
    }
    // The line break goes in front of a paragraph, not behind it: "<p>a</p><p>b</p>" gives
    // "\na\nb", and an empty paragraph gives nothing.
    if (name == "p") return (checkHaveContent(tag, true) ? "\n" : "") + content_to_rt(tag->content);
    if (name == "b" || name == "strong") return "<b>" + content_to_rt(tag->content) + "</b>";
    if (name == "i" || name == "em") return "<i>" + content_to_rt(tag->content) + "</i>";
    if (name == "br") return "\n";
    // An unknown tag is dropped together with its content, with a message; "del" goes the same way
    // silently.
    if (name != "del") Line("Invalid html tag : " + name);
    return "";
}

// Whether text comes before the next paragraph.
bool HtmlToRtf::checkHaveContent(Ref<HtmlItem> item, bool checkChild) {
    REPLACEABLE(checkHaveContent, item, checkChild);
    auto tag = As<HtmlTag>(item);
    if (!tag) return false;
    const InsideTag inside;
    for (auto& child : tag->content) {
        auto inner = As<HtmlTag>(child);
        // Symbols count as text, too.
        if (!inner) return true;
        // The inner paragraph brings its own break, so "<p><p>a</p></p>" gives "\na" with one
        // break, not two. This ends the search on this level only; the caller goes on with the
        // next sibling.
        if (inner->ident == "p") return false;
        if (checkChild && checkHaveContent(child, true)) return true;
    }
    return false;
}

// ---- <font> --------------------------------------------------------------------------------------------------------------------

std::string HtmlToRtf::rt_color(const std::string& value) {
    REPLACEABLE(rt_color, value);
    return "<color=" + value + ">";
}
std::string HtmlToRtf::rt_size(const std::string& value) {
    REPLACEABLE(rt_size, value);
    auto n = Whole(value);
    char text[32] = "34";
    // Size 3 is the middle at 34 and each step adds 2.5: 4 gives 36.5 and 5 gives 39. Anything
    // that isn't a whole number keeps the preset 34. One byte of the buffer is held back for the
    // closing zero, which to_chars doesn't write.
    if (n) *std::to_chars(text, text + 31, (*n - 3.0) * 2.5 + 34, std::chars_format::fixed).ptr = 0;
    return Format("<size={}>", text);
}
std::string HtmlToRtf::rt_font(Ref<HtmlTag> tag) {
    REPLACEABLE(rt_font, tag);
    std::string all;
    // Runs over a copy, so the loop holds even if a call within it changes the tag's attributes.
    for (auto& [name, value] : HtmlAttributes(tag->attributes))
        if (name == "color") all += rt_color(value);
        else if (name == "size") all += rt_size(value);
        else Line("Invalid font attribute : " + name);
    return all;
}
std::string HtmlToRtf::rt_font_close(Ref<HtmlTag> tag) {
    REPLACEABLE(rt_font_close, tag);
    std::string all;
    // Ends are put in front, so they come in reverse: color before size opens as
    // "<color=red><size=39>" and closes as "</size></color>". Both methods have to know the same
    // attributes, or the markup loses its balance.
    for (auto& [name, value] : HtmlAttributes(tag->attributes))
        if (name == "color") all = "</color>" + all;
        else if (name == "size") all = "</size>" + all;
        else Line("Invalid font attribute : " + name);
    return all;
}

// ---- <span> --------------------------------------------------------------------------------------------------------------------

std::string HtmlToRtf::rt_span(Ref<HtmlTag> tag) {
    REPLACEABLE(rt_span, tag);
    std::string all;
    for (auto& [name, value] : HtmlAttributes(tag->attributes))
        if (name == "style") all += rt_span_style(value);
        else Line("Invalid span attribute : " + name);
    return all;
}
std::string HtmlToRtf::rt_span_close(Ref<HtmlTag> tag) {
    REPLACEABLE(rt_span_close, tag);
    auto style = tag->attributes.find("style");
    // The same style text is read a second time for the ends, so it must not change between
    // rt_span and this call.
    return style == tag->attributes.end() ? "" : rt_span_style_close(style->second);
}

// The next "key:value" of a style list. The key keeps its spaces, and so one behind a ";" isn't recognised.
int HtmlToRtf::style_pop(const std::string& style, int pos, std::string& key, std::string& value) {
    REPLACEABLE(style_pop, style, pos, key, value);
    // Just one ";" at the very beginning is passed over. An empty entry further on ends the list.
    if (pos == 0 && style.starts_with(';')) ++pos;
    size_t colon = style.find(':', pos);
    // An entry without a colon also stops the reading, even if good ones follow: "bold;color:red"
    // gives nothing.
    if (colon == style.npos || style.find(';', pos) < colon) return -1;
    size_t end = std::min(style.find(';', colon), style.size());
    key = style.substr(pos, colon - pos);
    value = style.substr(colon + 1, end - colon - 1);
    // Of "color:red;font-size:20px" the first call returns 10, the second 25, which is past the
    // size of 24; from there no colon is found and the third call gives -1.
    return int(end) + 1;
}
std::string HtmlToRtf::rt_span_style(const std::string& style) {
    REPLACEABLE(rt_span_style, style);
    std::string all, key, value;
    // "font-size:20px;color:red" becomes "<size=40><color=red>".
    for (int pos = 0; (pos = style_pop(style, pos, key, value)) >= 0;)
        if (key == "font-size") all += "<size=" + font_size(value) + ">";
        else if (key == "color") all += "<color=" + font_color(value) + ">";
        else Line("Span style \"" + key + "\" is not support.");
    return all;
}
std::string HtmlToRtf::rt_span_style_close(const std::string& style) {
    REPLACEABLE(rt_span_style_close, style);
    std::string all, key, value;
    // Has to accept the same keys as rt_span_style; one added there needs its end here. Unknown
    // keys were already reported by the opening.
    for (int pos = 0; (pos = style_pop(style, pos, key, value)) >= 0;)
        if (key == "font-size") all = "</size>" + all;
        else if (key == "color") all = "</color>" + all;
    return all;
}

std::string HtmlToRtf::font_size(const std::string& given) {
    REPLACEABLE(font_size, given);
    static const std::map<std::string, std::string> names = {{"xx-small", "15"}, {"x-small", "20"}, {"smaller", "25"},
                                                             {"small", "30"},    {"medium", "35"},  {"large", "40"},
                                                             {"larger", "45"},   {"x-large", "50"}, {"xx-large", "55"}};
    std::string value(Trim(given));
    if (value.empty()) throw Error("a font size is empty");
    if (auto i = names.find(value); i != names.end()) return i->second;
    // Splits at the first character that isn't a digit. "1.5em" becomes "1" and ".5em", which is
    // no known unit and so ends at the default of 35.
    std::string digits = value.substr(0, value.find_first_not_of("0123456789")), unit = value.substr(digits.size());
    auto n = Whole(digits);
    // A bare number counts in steps of 5 from 20, so 3 gives 35, the same as "medium".
    if (unit.empty() && n) return std::to_string(*n * 5 + 20);
    if (unit == "px") return n ? std::to_string(*n * 2) : digits;
    if (unit == "%") {
        if (!n) throw Error("a font size has no number: " + value);
        // A percentage is taken of 35 and rounded down: 120% gives 42, 50% gives 17.
        return std::to_string(*n * 35 / 100);
    }
    Line("size unit \"" + unit + "\" is not support.");
    return "35";
}

char32_t HtmlToRtf::pop_char(const std::string& val, int pos, int& next) {
    REPLACEABLE(pop_char, val, pos, next);
    // pos is passed by value, so a caller may give the same variable for pos and next, as
    // font_color does.
    for (next = pos; size_t(next) < val.size();)
        if (char32_t c = NextLetter(val, next); !Skipped(c)) return c;
    return 0;
}
int HtmlToRtf::pop_byte(const std::string& val, int pos, int& next) {
    REPLACEABLE(pop_byte, val, pos, next);
    char32_t c = pop_char(val, pos, next);
    if (c < '0' || c > '9') return -1;
    int n = int(c - '0');
    // Space is allowed before the first digit but not between digits. Stopping at 256 keeps a long
    // run of digits from overflowing: "1000" ends with -1.
    for (; size_t(next) < val.size() && val[next] >= '0' && val[next] <= '9' && n < 256; ++next) n = n * 10 + val[next] - '0';
    return n < 256 ? n : -1;
}
std::string HtmlToRtf::font_color(const std::string& given) {
    REPLACEABLE(font_color, given);
    std::string value(Trim(given));
    if (value.empty() || value[0] == '#') return value;
    if (value.size() > 3 && value.starts_with("rgb")) {
        std::string hex = "#";
        int pos = 3;
        // Each round takes a sign and the number behind it: "rgb(255, 128, 0)" gives "#ff8000".
        // "rgba(" fails at its first sign, as an "a" stands where "(" is expected.
        for (char32_t sign : {U'(', U',', U','}) {
            int byte = pop_char(value, pos, pos) == sign ? pop_byte(value, pos, pos) : -1;
            if (byte < 0) break;
            hex += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
        }
        // Seven characters mean that all three numbers were read. What follows the ")" isn't
        // looked at.
        if (hex.size() == 7 && pop_char(value, pos, pos) == ')') return hex;
        Line("color value \"" + value + "\" syntex error");
        return "";
    }
    size_t colon = value.find(':');
    // Names such as "red" pass through unchecked.
    if (colon == value.npos) return value;
    if (value.substr(0, colon) == "color") return value.substr(colon + 1);
    Line("coloe value \"" + value + "\" syntex error.");
    return "";
}

}
