#include "framework/ui/text/LinkImageText.h"

#include "engine/core/color.h"
#include "framework/ui/text/SpritePools.h"

#include <utf8.h>

using namespace engine;

DESCRIBE(Dravo::UI::HrefInfo) { FIELDS(startIndex, endIndex, name, boxes) }
DESCRIBE(Dravo::UI::LinkImageTextEx, Text) {
    FIELDS(colorHex, m_OnHrefClick)
    ALIAS(onHrefClick, m_OnHrefClick)
    STATE(m_OutputText, m_ImagesPool, m_DirtyImagePool, m_ImagesVertexIndex, m_HrefInfos)
    METHODS(GetOutputText, ReplaceRichText, UpdateQuadImage, HideImage, GetOrCreateImage, DestroyDirtyImage)
}
DESCRIBE(Dravo::UI::LinkImageText, Text) {
    FIELDS(m_OnHrefClick)
    ALIAS(onHrefClick, m_OnHrefClick)
    STATE(m_OutputText, m_ImagesPool, m_ImagesVertexIndex, m_HrefInfos)
    METHODS(GetOutputText, ReplaceRichText, UpdateQuadImage, HideImage)
    METHOD(OnPointerClick, [](Ref<Dravo::UI::LinkImageText> self, std::shared_ptr<PointerEvent> e) { self->TapLinks(e); })
}

namespace Dravo::UI {

// ---- tags ----------------------------------------------------------------------------------------------------------------------

namespace {

struct Link { size_t begin, end; std::string name, text; };
struct Picture { size_t begin, end; std::string name; std::optional<float> size; };      // no size: written as a percentage

// <a href=name>text</a>, the next one from here.
std::optional<Link> NextLink(const std::string& s, size_t from) {
    constexpr std::string_view open = "<a href=", close = "</a>";
    for (size_t at = s.find(open, from); at != s.npos; at = s.find(open, at + 1)) {
        size_t name = at + open.size(), end = s.find_first_of("> \t\r\n\f\v", name);
        if (end == s.npos) return {};
        if (end == name || s[end] != '>') continue;
        size_t last = s.find(close, end + 1);
        if (last == s.npos) return {};
        return Link{at, last + close.size(), s.substr(name, end - name), s.substr(end + 1, last - end - 1)};
    }
    return {};
}

bool TakeNumber(const std::string& s, size_t& at) {            // 12, 1.5, .5, each with or without "%"
    size_t begin = at;
    auto digits = [&] { size_t n = at; while (at < s.size() && std::isdigit((unsigned char)s[at])) ++at; return at > n; };
    bool whole = digits();
    if (at < s.size() && s[at] == '.' && at + 1 < s.size() && std::isdigit((unsigned char)s[at + 1])) ++at, digits();
    else if (!whole) return at = begin, false;
    if (at < s.size() && s[at] == '%') ++at;
    return true;
}
// <quad name=coin size=32 width=1/>. The name goes up to the first end that fits, so one search for the end serves all beginnings.
std::optional<Picture> NextPicture(const std::string& s, size_t from) {
    constexpr std::string_view open = "<quad name=", size = " size=", width = " width=", close = "/>";
    size_t at = s.find(open, from);
    if (at == s.npos) return {};
    for (size_t tail = s.find(size, at + open.size() + 1); tail != s.npos; tail = s.find(size, tail + 1)) {
        size_t number = tail + size.size(), end = number;
        if (!TakeNumber(s, end) || s.compare(end, width.size(), width)) continue;
        std::string given = s.substr(number, end - number);
        end += width.size();
        if (!TakeNumber(s, end) || s.compare(end, close.size(), close)) continue;
        Picture p{at, end + close.size(), s.substr(at + open.size(), tail - at - open.size()), {}};
        if (given.back() != '%') p.size = std::strtof(given.c_str(), nullptr);
        return p;
    }
    return {};
}

std::string WithoutMarkup(const std::string& s) {
    std::string out;
    for (size_t at = 0; at < s.size();) {
        size_t tag = 0;
        if (s[at] == ' ' || s[at] == '\t' || s[at] == '\r' || s[at] == '\n') tag = 1;
        else if (s[at] == '<') {
            for (std::string_view t : {"</color>", "<b>", "</b>", "<i>", "</i>"}) if (!s.compare(at, t.size(), t)) tag = t.size();
            if (size_t end; !s.compare(at, 7, "<color=") && (end = s.find('>', at + 8)) != s.npos) tag = end + 1 - at;
        }
        if (!tag) out += s[at++];
        else at += tag;
    }
    return out;
}
int CountVertices(const std::string& s) {                           // of the letters outside the markup
    std::string plain = utf8::replace_invalid(WithoutMarkup(s));
    return 4 * int(utf8::unchecked::distance(plain.begin(), plain.end()));
}
int CountWithPictures(const std::string& s) {               // each is one glyph
    int all = 0;
    size_t at = 0;
    while (auto p = NextPicture(s, at)) all += CountVertices(s.substr(at, p->begin - at)) + 4, at = p->end;
    return all + CountVertices(s.substr(at));
}

std::string MarkLinks(const std::string& text, const std::string& color, List<HrefInfo>& links) {
    std::string out;
    links.clear();
    int v = 0;
    size_t at = 0;
    while (auto l = NextLink(text, at)) {
        std::string before = text.substr(at, l->begin - at);
        HrefInfo info;
        info.name = l->name;
        info.startIndex = v + CountWithPictures(before);
        info.endIndex = info.startIndex + CountWithPictures(l->text) - 1;
        out += before + "<color=" + color + ">" + l->text + "</color>";
        v = info.endIndex + 1, at = l->end;
        links.push_back(info);
    }
    return out + text.substr(at);
}

void PutUnder(const Ref<Image>& image, const Ref<Transform>& text) {
    image->transform->SetParent(text);
    image->transform->localPosition({}), image->transform->localRotation({}), image->transform->localScale(Vector3::one);
}

// The picture stands over its placeholder, which shrinks to a point.
void PlacePictures(const List<int>& indices, const List<Ref<Image>>& images, int layer, VertexBuilder& mesh) {
    for (int k = 0; k < indices.count() && k < images.count(); ++k) {
        if (!images[k]) continue;
        images[k]->object->layer = layer;
        int i = indices[k];
        if (i >= mesh.VertexCount()) continue;
        auto rect = images[k]->rectTransform();
        rect->localPosition(mesh.vertices[i].position + Vector3(rect->sizeDelta() / 2));
        for (int j = i - 2; j <= i; ++j) mesh.vertices[j].position = mesh.vertices[i - 3].position;
    }
}

// A rectangle for each line that a link stands on, from the upper left and lower right corners of its letters.
template<class F> void FindBoxes(List<HrefInfo>& links, const VertexBuilder& mesh, F startsLine) {
    for (auto& link : links) {
        link.boxes.clear();
        if (link.startIndex >= mesh.VertexCount()) continue;
        Vector2 p = mesh.vertices[link.startIndex].position;
        Rect box{p.x, p.y, 0, 0};
        for (int i = link.startIndex; i < link.endIndex && i < mesh.VertexCount(); i += 2) {
            p = mesh.vertices[i].position;
            if (startsLine(box, p)) {
                link.boxes.push_back(box);
                box = {p.x, p.y, 0, 0};
                continue;
            }
            Vector2 low{std::min(box.x, p.x), std::min(box.y, p.y)}, high{std::max(box.xMax(), p.x), std::max(box.yMax(), p.y)};
            box = {low.x, low.y, high.x - low.x, high.y - low.y};
        }
        link.boxes.push_back(box);
    }
}

void TapLink(const List<HrefInfo>& links, const Ref<RectTransform>& text, const PointerEvent& e, const HrefClickEvent& tell) {
    Vector2 p;
    if (!UiGeometry::ScreenToLocalPoint(text, e.pressPosition, e.pressCamera(), p)) return;
    for (auto& link : links)
        for (auto& box : link.boxes)
            if (box.Contains(p)) return tell.Invoke(std::string(link.name));
}

}

// ---- LinkImageTextEx -----------------------------------------------------------------------------------------------------------

std::string LinkImageTextEx::ReplaceRichText(const std::string& str) {
    REPLACEABLE(ReplaceRichText, str);
    return WithoutMarkup(str);
}
std::string LinkImageTextEx::GetOutputText(const std::string& outputText) {
    REPLACEABLE(GetOutputText, outputText);
    return MarkLinks(outputText, colorHex, m_HrefInfos);
}
void LinkImageTextEx::SetVerticesDirty() {
    REPLACEABLE(SetVerticesDirty);
    Text::SetVerticesDirty();
    UpdateQuadImage();
}

void LinkImageTextEx::UpdateQuadImage() {
    REPLACEABLE(UpdateQuadImage);
    auto sprites = object ? GetComponent<SpritePools>() : Ref<SpritePools>();
    if (!sprites || !object->scene()) return;
    m_OutputText = GetOutputText(text());
    HideImage();
    m_ImagesVertexIndex.clear();
    int v = 0;
    size_t at = 0;
    while (auto p = NextPicture(m_OutputText, at)) {
        v += CountVertices(m_OutputText.substr(at, p->begin - at)) + 4;
        at = p->end;
        auto sprite = sprites->GetByName(p->name);
        if (!sprite || !p->size) continue;                     // its room stays blank
        m_ImagesVertexIndex.push_back(v - 1);
        auto image = GetOrCreateImage();
        PutUnder(image, transform);
        image->sprite(sprite);
        image->rectTransform()->sizeDelta({*p->size, *p->size});
        image->enabled(true);
        m_ImagesPool.push_back(image);
    }
}
void LinkImageTextEx::HideImage() {
    REPLACEABLE(HideImage);
    for (auto& image : m_ImagesPool) if (image) m_DirtyImagePool.push_back(image->object);
    m_ImagesPool.clear();
}
Ref<Image> LinkImageTextEx::GetOrCreateImage() {
    REPLACEABLE(GetOrCreateImage);
    while (!m_DirtyImagePool.empty())
        if (auto spare = m_DirtyImagePool.Take(m_DirtyImagePool.count() - 1)) return spare->GetComponent<Image>();
    return CreateObject("Image", transform)->AddComponent<Image>();
}
void LinkImageTextEx::DestroyDirtyImage() {
    REPLACEABLE(DestroyDirtyImage);
    for (auto& spare : std::exchange(m_DirtyImagePool, {})) DestroyNow(spare);
}

void LinkImageTextEx::OnPopulateMesh(VertexBuilder& toFill) {
    REPLACEABLE(OnPopulateMesh, toFill);
    Text::OnPopulateMesh(toFill);
    DestroyDirtyImage();
    PlacePictures(m_ImagesVertexIndex, m_ImagesPool, object->layer, toFill);
    textSettings = GenerationSettings(rectTransform()->rect().size());
    underlineTextGener.Populate("_", textSettings);
    underLineMesh = underlineTextGener.vertices();
    FindBoxes(m_HrefInfos, toFill, [](Rect box, Vector2 p) {
        return box.width > 0 && ((p.y < box.y - box.height / 2 && p.x < box.xMax() - box.width / 2) || p.x <= box.x);
    });
    for (auto& link : m_HrefInfos)
        for (auto& box : link.boxes) UpdateUnderlineQuad(box, toFill);
}
void LinkImageTextEx::UpdateUnderlineQuad(Rect box, VertexBuilder& toFill) {
    REPLACEABLE(UpdateUnderlineQuad, box, toFill);
    float half = std::min(3.f, fontSize() * 0.2f) / 2;
    Color color;
    if (!ParseColor(colorHex, color)) color = Color::blue;
    Vector4 stroke = (underLineMesh[0].uv0 + underLineMesh[2].uv0) * 0.5f;         // inside the solid part of "_"
    const Vector2 corners[] = {{box.x, box.y + half}, {box.xMax(), box.y + half}, {box.xMax(), box.y - half}, {box.x, box.y - half}};
    List<UiVertex> underLine(4);
    for (int i = 0; i < 4; ++i) underLine[i] = underLineMesh[i], underLine[i].color = color, underLine[i].uv0 = stroke, underLine[i].position = corners[i];
    toFill.AddQuad(underLine);
}
void LinkImageTextEx::OnPointerClick(PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    TapLink(m_HrefInfos, rectTransform(), eventData, m_OnHrefClick);
}

// ---- LinkImageText -------------------------------------------------------------------------------------------------------------

std::string LinkImageText::ReplaceRichText(const std::string& str) {
    REPLACEABLE(ReplaceRichText, str);
    return WithoutMarkup(str);
}
std::string LinkImageText::GetOutputText(const std::string& outputText) {
    REPLACEABLE(GetOutputText, outputText);
    return MarkLinks(outputText, "blue", m_HrefInfos);
}
void LinkImageText::SetVerticesDirty() {
    REPLACEABLE(SetVerticesDirty);
    Text::SetVerticesDirty();
    if (object && object->scene()) UpdateQuadImage();
}

void LinkImageText::UpdateQuadImage() {
    REPLACEABLE(UpdateQuadImage);
    m_OutputText = GetOutputText(text());
    m_ImagesVertexIndex.clear();
    int v = 0;
    size_t at = 0;
    while (auto p = NextPicture(m_OutputText, at)) {
        v += CountVertices(m_OutputText.substr(at, p->begin - at)) + 4;
        at = p->end;
        if (!p->size) continue;
        m_ImagesVertexIndex.push_back(v - 1);
        std::erase_if(m_ImagesPool, [](auto& i) { return !i; });
        if (m_ImagesPool.empty())
            for (auto& child : transform->children())
                if (auto image = child->object->GetComponent<Image>()) m_ImagesPool.push_back(image);
        if (m_ImagesVertexIndex.count() > m_ImagesPool.count()) {
            auto image = CreateObject("Image", transform)->AddComponent<Image>();
            image->object->layer = object->layer;
            PutUnder(image, transform);
            m_ImagesPool.push_back(image);
        }
        auto image = m_ImagesPool[m_ImagesVertexIndex.count() - 1];
        image->rectTransform()->sizeDelta({*p->size, *p->size});
        image->enabled(true);
    }
    HideImage(m_ImagesVertexIndex.count());
}
void LinkImageText::HideImage(int used) {
    REPLACEABLE(HideImage, used);
    for (int i = used; i < m_ImagesPool.count(); ++i) if (m_ImagesPool[i]) m_ImagesPool[i]->enabled(false);
}
void LinkImageText::OnPopulateMesh(VertexBuilder& toFill) {
    REPLACEABLE(OnPopulateMesh, toFill);
    Text::OnPopulateMesh(toFill);
    PlacePictures(m_ImagesVertexIndex, m_ImagesPool, object->layer, toFill);
    FindBoxes(m_HrefInfos, toFill, [](Rect box, Vector2 p) { return p.x < box.x; });
}
void LinkImageText::TapLinks(std::shared_ptr<PointerEvent> eventData) {
    if (eventData) TapLink(m_HrefInfos, rectTransform(), *eventData, m_OnHrefClick);
}

}
