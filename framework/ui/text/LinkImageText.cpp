/*
 * Shows text with clickable links and with pictures between the letters. When the text changes,
 * UpdateQuadImage has MarkLinks turn links into colored text and note their vertex ranges, and
 * Count finds the vertices of each picture's placeholder. Once OnPopulateMesh has the real mesh,
 * PlacePictures moves the images to those vertices and FindBoxes turns the ranges into rectangles,
 * which TapLinks tests on a click. All this relies on Count agreeing with the mesh about four
 * vertices for each visible letter.
 */
#include "framework/ui/text/LinkImageText.h"

#include "engine/data/text.h"
#include "engine/draw/assets/phrases.h"
#include "engine/math/color.h"
#include "framework/ui/text/SpritePools.h"

#include <utf8.h>

using namespace engine;

DESCRIBE(Dravo::UI::HrefInfo) { FIELDS(startIndex, endIndex, name, boxes) }
DESCRIBE(Dravo::UI::LinkTextBase, Text) {
    FIELDS(m_OnHrefClick, m_ImagesPool)  // a copy has copies of the pictures, too
    ALIAS(onHrefClick, m_OnHrefClick)
    STATE(m_OutputText, m_ImagesVertexIndex, m_HrefInfos)
    METHODS(GetOutputText, ReplaceRichText, UpdateQuadImage)
}
DESCRIBE(Dravo::UI::LinkImageTextEx, Dravo::UI::LinkTextBase) {
    FIELDS(m_DirtyImagePool)
    PROPERTIES(colorHex)
    STATE(underLineMesh)
    METHODS(HideImage, GetOrCreateImage, DestroyDirtyImage, UpdateUnderlineQuad, OnPointerClick)
}
DESCRIBE(Dravo::UI::LinkImageText, Dravo::UI::LinkTextBase) { METHODS(HideImage, OnPointerClick) }

namespace Dravo::UI {

// ---- tags ----------------------------------------------------------------------------------------------------------------------

namespace {

struct Tag {
    // Byte positions in the searched text; end is behind the last character of the tag.
    size_t begin, end;
    std::string name, value;  // the value of a link is its text, that of a picture its size
};

// <a href=name>text</a>, the next one from here.
std::optional<Tag> NextLink(const std::string& s, size_t from) {
    constexpr std::string_view open = "<a href=", close = "</a>";
    for (size_t at = s.find(open, from); at != s.npos; at = s.find(open, at + 1)) {
        // Of "<a href=shop>Go</a>" the name runs from 8 to the ">" at 12, the text "Go" ends at 15
        // and the tag at 19.
        size_t name = at + open.size(), end = s.find_first_of("> \t\r\n\f\v", name);
        if (end == s.npos) return {};
        // An empty name or white space in it makes this no link; the search goes on at the next
        // opening.
        if (end == name || s[end] != '>') continue;
        size_t last = s.find(close, end + 1);
        // Without an end behind this opening there is none behind a later one either.
        if (last == s.npos) return {};
        return Tag{at, last + close.size(), s.substr(name, end - name), s.substr(end + 1, last - end - 1)};
    }
    return {};
}

bool TakeNumber(const std::string& s, size_t& at) {  // 12, 1.5, .5, each with or without "%"
    auto digitsFrom = [&](size_t i) { return std::min(s.find_first_not_of("0123456789", i), s.size()); };
    size_t end = digitsFrom(at);
    // A dot needs a digit behind it: of "12." just the 12 is taken. Reading s[end] at the very end
    // of the string is allowed and gives a zero character.
    if (s[end] == '.' && digitsFrom(end + 1) > end + 1) end = digitsFrom(end + 1);
    if (end == at) return false;
    at = end + (s[end] == '%');
    return true;
}
// <quad name=coin size=32 width=1/>. The name goes up to the first end that fits, so one search for the end serves all beginnings.
std::optional<Tag> NextPicture(const std::string& s, size_t from) {
    constexpr std::string_view open = "<quad name=", size = " size=", width = " width=", close = "/>";
    size_t at = s.find(open, from);
    if (at == s.npos) return {};
    // The search starts one character behind the opening, so a name is never empty.
    for (size_t tail = s.find(size, at + open.size() + 1); tail != s.npos; tail = s.find(size, tail + 1)) {
        size_t number = tail + size.size(), end = number;
        // On a mismatch the next " size=" is tried, and what was skipped becomes part of the name.
        if (!TakeNumber(s, end) || s.compare(end, width.size(), width)) continue;
        std::string given = s.substr(number, end - number);
        end += width.size();
        if (!TakeNumber(s, end) || s.compare(end, close.size(), close)) continue;
        return Tag{at, end + close.size(), s.substr(at + open.size(), tail - at - open.size()), given};
    }
    return {};
}

std::string WithoutMarkup(const std::string& s) {
    std::string out;
    for (size_t at = 0; at < s.size();) {
        size_t tag = 0;
        // White space is left out with the markup because it counts as having no vertices.
        if (s[at] == ' ' || s[at] == '\t' || s[at] == '\r' || s[at] == '\n') tag = 1;
        else if (s[at] == '<') {
            for (std::string_view t : {"</color>", "<b>", "</b>", "<i>", "</i>"})
                if (!s.compare(at, t.size(), t)) tag = t.size();
            // Looks for the ">" from the eighth character on, so a color needs at least one
            // character. Without a ">" the text counts as plain letters.
            if (size_t end; !s.compare(at, 7, "<color=") && (end = s.find('>', at + 8)) != s.npos) tag = end + 1 - at;
        }
        if (!tag) out += s[at++];
        else at += tag;
    }
    return out;
}

void PutUnder(const Ref<Image>& image, const Ref<Transform>& text) {
    image->transform->SetParent(text);
    // Set after the parent, as these values are relative to it.
    image->transform->localPosition({});
    image->transform->localRotation({});
    image->transform->localScale(Vector3::one);
}

}

// ---- both kinds ----------------------------------------------------------------------------------------------------------------

// Four vertices for each letter outside the markup, and for each picture.
LinkTextBase::Counted LinkTextBase::Count(const std::string& text) {
    Counted counted;
    auto letters = [&](const std::string& piece) {
        // ReplaceRichText is the one of the derived class, so what it removes must match what the
        // layout doesn't draw.
        std::string plain = ValidUtf8(ReplaceRichText(SeenWords(piece)));
        counted.vertices += 4 * int(utf8::distance(plain.begin(), plain.end()));
    };
    size_t at = 0;
    while (auto tag = NextPicture(text, at)) {
        letters(text.substr(at, tag->begin - at));
        counted.vertices += 4;
        // Keeps the last vertex of the placeholder: in "ab<quad name=coin size=32 width=1/>c" the
        // two letters take 0 to 7 and the picture 8 to 11, so 11 is noted.
        counted.pictures.push_back({tag->name, ToNumber(tag->value), counted.vertices - 1});
        at = tag->end;
    }
    letters(text.substr(at));
    return counted;
}

// The pictures are objects of their own; the next layout shows them again.
void LinkTextBase::OnDisable() {
    Text::OnDisable();
    for (auto& image : m_ImagesPool)
        if (image) image->enabled(false);
}

std::string LinkTextBase::MarkLinks(const std::string& text, const std::string& color) {
    std::string out;
    // The new entries have no boxes until the next mesh, so a tap in between hits nothing.
    m_HrefInfos.clear();
    int vertices = 0;
    size_t at = 0;
    while (auto link = NextLink(text, at)) {
        std::string before = text.substr(at, link->begin - at);
        // For "Hi <a href=shop>Go</a>" the two letters before give a start of 8, and "Go" makes
        // the range 8 to 15, both included. The color tags added below have no vertices of their
        // own, so the numbers also hold for the rewritten text.
        int start = vertices + Count(before).vertices;
        vertices = start + Count(link->value).vertices;
        m_HrefInfos.push_back({start, vertices - 1, link->name, {}});
        out += before + "<color=" + color + ">" + link->value + "</color>";
        at = link->end;
    }
    return out + text.substr(at);
}

// The picture stands over its placeholder, which shrinks to a point.
void LinkTextBase::PlacePictures(VertexBuilder& mesh) {
    // Entry k of one list belongs to entry k of the other.
    for (int k = 0; k < m_ImagesVertexIndex.count() && k < m_ImagesPool.count(); ++k) {
        auto& image = m_ImagesPool[k];
        if (!image) continue;
        image->object->layer = object->layer;
        int last = m_ImagesVertexIndex[k];
        image->enabled(last < mesh.VertexCount());  // else its place was cut off
        if (!image->enabled()) continue;
        auto rect = image->rectTransform();
        // The last vertex is the lower left corner, and half the size leads from there to the
        // middle: a picture of 32 at (10, 0) is put at (26, 16).
        rect->localPosition(mesh.vertices[last].position + Vector3(rect->sizeDelta() / 2));
        // Only after the position was read above, as this overwrites the last vertex too.
        for (int i = last - 2; i <= last; ++i) mesh.vertices[i].position = mesh.vertices[last - 3].position;
    }
}

// A rectangle for each line that a link stands on, from the upper left and lower right corners of its letters.
void LinkTextBase::FindBoxes(const VertexBuilder& mesh, bool (*startsLine)(Rect box, Vector2 corner)) {
    for (auto& link : m_HrefInfos) {
        link.boxes.clear();
        // The link was cut off entirely and has nothing to tap.
        if (link.startIndex >= mesh.VertexCount()) continue;
        Vector2 p = mesh.vertices[link.startIndex].position;
        Rect box{p.x, p.y, 0, 0};
        // Steps of two visit the first and third vertex of each letter. endIndex is the fourth
        // vertex of the last letter, so its third one is still included.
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
        // The last line has no follower to close its box.
        link.boxes.push_back(box);
    }
}

void LinkTextBase::TapLinks(const PointerEvent& eventData) {
    Vector2 point;
    if (!UiGeometry::ScreenToLocalPoint(rectTransform(), eventData.pressPosition, eventData.pressCamera(), point)) return;
    // Uses the place where the press began. Returns with the first hit, so a tap opens one link at
    // most, and the loop doesn't go on over a list that the handler may have changed by setting
    // the text.
    for (auto& link : m_HrefInfos)
        for (auto& box : link.boxes)
            if (box.Contains(point)) return m_OnHrefClick.Invoke(link.name);
}

// ---- LinkImageTextEx -----------------------------------------------------------------------------------------------------------

std::string LinkImageTextEx::ReplaceRichText(const std::string& str) {
    REPLACEABLE(ReplaceRichText, str);
    return WithoutMarkup(str);
}
std::string LinkImageTextEx::GetOutputText(const std::string& outputText) {
    REPLACEABLE(GetOutputText, outputText);
    return MarkLinks(outputText, colorHex_);
}
void LinkImageTextEx::colorHex(const std::string& v) {
    if (v == colorHex_) return;  // perhaps set by a patch of what follows
    colorHex_ = v;
    // Runs MarkLinks again, which writes the color into the text.
    SetVerticesDirty();
}
void LinkImageTextEx::SetVerticesDirty() {
    REPLACEABLE(SetVerticesDirty);
    Text::SetVerticesDirty();
    UpdateQuadImage();
}

void LinkImageTextEx::UpdateQuadImage() {
    REPLACEABLE(UpdateQuadImage);
    auto sprites = object ? GetComponent<SpritePools>() : Ref<SpritePools>();
    // Without a SpritePools on the same object or without a scene everything stays as it was,
    // m_OutputText included.
    if (!sprites || !object->scene()) return;
    m_OutputText = GetOutputText(text());
    // Comes before the loop: it moves the present images to the spares, from which
    // GetOrCreateImage takes them again.
    HideImage();
    m_ImagesVertexIndex.clear();
    for (auto& [name, size, lastVertex] : Count(m_OutputText).pictures) {
        auto sprite = sprites->GetByName(name);
        // Skipped before either list grows, so that indexes and images stay paired.
        if (!sprite || !size) continue;  // its room stays blank
        m_ImagesVertexIndex.push_back(lastVertex);
        auto image = GetOrCreateImage();
        PutUnder(image, transform);
        image->sprite(sprite);
        image->rectTransform()->sizeDelta({*size, *size});
        image->enabled(enabled());
        m_ImagesPool.push_back(image);
    }
}
void LinkImageTextEx::HideImage() {
    REPLACEABLE(HideImage);
    // The images are just set aside here and stay visible until they are used again or the next
    // mesh destroys them.
    for (auto& image : m_ImagesPool)
        if (image) m_DirtyImagePool.push_back(image->object);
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
    // The list is emptied first, so whatever the destruction sets off finds no stale entries in
    // it.
    for (auto& spare : std::exchange(m_DirtyImagePool, {})) DestroyNow(spare);
}

void LinkImageTextEx::OnPopulateMesh(VertexBuilder& toFill) {
    REPLACEABLE(OnPopulateMesh, toFill);
    Text::OnPopulateMesh(toFill);
    // What is still spare now was needed by no picture of the present text. Waiting until here
    // lets several text changes before one mesh share the images.
    DestroyDirtyImage();
    // Before FindBoxes, so a picture within a link adds just the one point that its placeholder
    // shrank to.
    PlacePictures(toFill);
    textSettings = GenerationSettings(rectTransform()->rect().size());
    underlineTextGener.Populate("_", textSettings);
    underLineMesh = underlineTextGener.vertices();
    FindBoxes(toFill, [](Rect box, Vector2 p) {
        // A new line begins with a corner at or left of the box's left edge, or one more than half
        // a height below the box and left of its middle. With a box from 0 to 100 and 0 to 20,
        // (40, -15) begins one and (60, -15) doesn't. The width test keeps the first corner, which
        // lies on the left edge itself, from closing an empty box.
        return box.width > 0 && ((p.y < box.y - box.height / 2 && p.x < box.xMax() - box.width / 2) || p.x <= box.x);
    });
    // The lines are added behind the letters, so the vertex numbers noted before stay valid.
    for (auto& link : m_HrefInfos)
        for (auto& box : link.boxes) UpdateUnderlineQuad(box, toFill);
}
void LinkImageTextEx::UpdateUnderlineQuad(Rect box, VertexBuilder& toFill) {
    REPLACEABLE(UpdateUnderlineQuad, box, toFill);
    // The thickness is a fifth of the font size, at most 3: size 10 gives 2, and from 15 on it
    // stays at 3.
    float half = std::min(3.f, fontSize() * 0.2f) / 2;
    Color color;
    if (!ParseColor(colorHex_, color)) color = Color::blue;
    // Lets the underline fade together with the text.
    color.a *= this->color().a;
    Vector4 stroke = (underLineMesh[0].uv0 + underLineMesh[2].uv0) * 0.5f;  // inside the solid part of "_"
    // Centered on the lower edge of the box, in the order of a letter's corners from the upper
    // left. underLineMesh has to be filled before, as its vertices supply the rest of each corner.
    const Vector2 corners[] = {{box.x, box.y + half}, {box.xMax(), box.y + half}, {box.xMax(), box.y - half}, {box.x, box.y - half}};
    List<UiVertex> underLine(4);
    for (int i = 0; i < 4; ++i) {
        underLine[i] = underLineMesh[i];
        underLine[i].color = color;
        underLine[i].uv0 = stroke;
        underLine[i].position = corners[i];
    }
    toFill.AddQuad(underLine);
}
void LinkImageTextEx::OnPointerClick(PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    TapLinks(eventData);
}

// ---- LinkImageText -------------------------------------------------------------------------------------------------------------

std::string LinkImageText::ReplaceRichText(const std::string& str) {
    REPLACEABLE(ReplaceRichText, str);
    return WithoutMarkup(str);
}
std::string LinkImageText::GetOutputText(const std::string& outputText) {
    REPLACEABLE(GetOutputText, outputText);
    return MarkLinks(outputText, "blue");
}
void LinkImageText::OnPointerClick(const PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    TapLinks(eventData);
}
void LinkImageText::SetVerticesDirty() {
    REPLACEABLE(SetVerticesDirty);
    Text::SetVerticesDirty();
    // Here the scene is the only condition; the sprites aren't looked up by name, so a picture tag
    // just gives place and size.
    if (object && object->scene()) UpdateQuadImage();
}

void LinkImageText::UpdateQuadImage() {
    REPLACEABLE(UpdateQuadImage);
    m_OutputText = GetOutputText(text());
    m_ImagesVertexIndex.clear();
    for (auto& [name, size, lastVertex] : Count(m_OutputText).pictures) {
        if (!size) continue;
        m_ImagesVertexIndex.push_back(lastVertex);
        // Destroyed images have to go before the pairing by index below.
        std::erase_if(m_ImagesPool, [](auto& image) { return !image; });
        // Takes over images that already lie under the text before any new one is made.
        if (m_ImagesPool.empty()) m_ImagesPool = GetComponentsInChildren<Image>();
        if (m_ImagesVertexIndex.count() > m_ImagesPool.count()) {
            auto image = CreateObject("Image", transform)->AddComponent<Image>();
            image->object->layer = object->layer;
            PutUnder(image, transform);
            m_ImagesPool.push_back(image);
        }
        // The index was just added, so its place in the list is also that of its image.
        auto image = m_ImagesPool[m_ImagesVertexIndex.count() - 1];
        image->rectTransform()->sizeDelta({*size, *size});
        image->enabled(enabled());
    }
    // Last, as it switches off each image beyond the number of indexes just collected. They stay
    // in the pool for a longer text.
    HideImage();
}
void LinkImageText::HideImage() {  // those that no tag needs
    REPLACEABLE(HideImage);
    for (int i = m_ImagesVertexIndex.count(); i < m_ImagesPool.count(); ++i)
        if (m_ImagesPool[i]) m_ImagesPool[i]->enabled(false);
}
void LinkImageText::OnPopulateMesh(VertexBuilder& toFill) {
    REPLACEABLE(OnPopulateMesh, toFill);
    Text::OnPopulateMesh(toFill);
    PlacePictures(toFill);
    // Only a corner left of the box begins a new line, so the first corner, which equals the left
    // edge, needs no special test.
    FindBoxes(toFill, [](Rect box, Vector2 p) { return p.x < box.x; });
}

}
