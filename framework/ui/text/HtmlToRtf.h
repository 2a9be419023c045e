#pragma once
#include "engine/core/describe.h"

// A small subset of HTML, as notices are written in, turned into the markup that texts understand.
namespace Dravo::Script {
using namespace engine;

class HtmlItem : public Object {
public:
    virtual bool is_tag();
    virtual bool is_content();
    virtual bool is_symbol();
};

// A map in the order of its making: so attributes are converted.
class HtmlAttributes {
public:
    using key_type = std::string;
    using mapped_type = std::string;
    size_t size() const { return all_.size(); }
    void clear() { all_.clear(); }
    auto begin() { return all_.begin(); }
    auto end() { return all_.end(); }
    auto find(const std::string& name) { return std::ranges::find(all_, name, &Attribute::first); }
    std::string& operator[](const std::string& name) {
        auto known = find(name);
        return known == end() ? all_.emplace_back(name, "").second : known->second;
    }
    size_t erase(const std::string& name) {
        return std::erase_if(all_, [&](auto& attribute) { return attribute.first == name; });
    }

private:
    using Attribute = std::pair<std::string, std::string>;
    std::vector<Attribute> all_;
};

class HtmlTag : public HtmlItem {
public:
    std::string ident;
    HtmlAttributes attributes;
    List<Ref<HtmlItem>> content;
    bool closed = false;  // </p> and <br/>
    bool is_tag() override;
};

class HtmlContent : public HtmlItem {
public:
    std::string content;
    bool is_content() override;
};

class HtmlSymbol : public HtmlItem {
public:
    std::string symbol;  // "amp" of "&amp;"
    bool is_symbol() override;
};

class HtmlBody : public HtmlItem {
public:
    List<Ref<HtmlItem>> content;
};

// Reader and converter. The reader's state lies in the shared instance: calls can't be nested.
class HtmlToRtf : public Object {
public:
    static Ref<HtmlToRtf> Instance();

    std::string mFilePath = "input", mContent, mLexText;
    int mLineNo = 1, mLinePos = 1, mPos = 0;
    char16_t mCurrent = 0;

    Ref<HtmlBody> parse(const std::string& body);      // none after a syntax error
    std::string to_richtext(const std::string& html);  // "" after a syntax error
    std::string to_richtext(Ref<HtmlItem> item);

    // ---- reading
    enum Token { Wrong = -1, End = 0, Text = 1, Symbol = 2, Ident = 3, String = 4, Open = '<', Close = '>', Slash = '/', Equals = '=' };
    char32_t pop_char();
    void unpop();
    int next_token();
    int pop_content();
    int pop_symbol();
    int pop_comment();
    int pop_string();
    int next_tag_token();
    int tag_ident();
    Ref<HtmlTag> pop_tag();
    Ref<HtmlItem> pop_item();
    int error(const std::string& msg);

    // ---- converting
    std::string content_to_rt(const List<Ref<HtmlItem>>& content);
    std::string tag_to_richtext(Ref<HtmlTag> tag);
    std::string rt_font(Ref<HtmlTag> tag);
    std::string rt_font_close(Ref<HtmlTag> tag);
    std::string rt_color(const std::string& value);
    std::string rt_size(const std::string& value);
    std::string rt_span(Ref<HtmlTag> tag);
    std::string rt_span_close(Ref<HtmlTag> tag);
    std::string rt_span_style(const std::string& style);
    std::string rt_span_style_close(const std::string& style);
    int style_pop(const std::string& style, int pos, std::string& key, std::string& value);  // the next position; -1: no more
    std::string font_size(const std::string& value);
    std::string font_color(const std::string& value);
    char32_t pop_char(const std::string& val, int pos, int& next);  // past control and separator characters
    int pop_byte(const std::string& val, int pos, int& next);       // -1: none there
    std::string symbol_to_string(const std::string& symbol);
    bool checkHaveContent(Ref<HtmlItem> item, bool checkChild);

private:
    void NextLine();
    int ReadUpTo(char end, Token token, const char* missing);
    bool failed_ = false;
    int open_ = 0;  // elements around the reader
};

}
template<> inline constexpr bool engine::isMap<Dravo::Script::HtmlAttributes> = true;
