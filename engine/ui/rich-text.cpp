#include "engine/ui/rich-text.h"
#include "engine/core/clock.h"
#include "engine/data/text.h"

namespace engine {

DESCRIBE(ColorGradient, DataAsset) { FIELDS(topLeft, topRight, bottomLeft, bottomRight) }
DESCRIBE(RichTextMesh, Text) { PROPERTIES(colorGradientOn, colorGradient, outlineColor, outlineWidth) }
DESCRIBE(InlineSprites, DataAsset) { FIELDS(number, framesPerSecond, tags) }
DESCRIBE(InlineSpriteText, Text) { FIELDS(atlases, onLinkClick) }

void RichTextMesh::OnPopulateMesh(VertexBuilder& b) {
    Text::OnPopulateMesh(b);
    if (gradientOn_ && gradient_) {
        const Color corners[] = {gradient_->topLeft, gradient_->topRight, gradient_->bottomRight, gradient_->bottomLeft};
        for (int i = 0; i < b.VertexCount(); ++i) b.vertices[i].color = Color(b.vertices[i].color) * corners[i % 4];
    }
    if (outlineWidth_ <= 0) return;
    VertexBuilder letters = b;
    float d = outlineWidth_ * fontSize() / 10;
    b.Clear();
    for (Vector2 shift : {Vector2(d, 0), {-d, 0}, {0, d}, {0, -d}, {}}) {  // the letters themselves last
        int first = b.VertexCount();
        for (UiVertex v : letters.vertices) {
            v.position += shift;
            if (!(shift == Vector2::zero)) v.color = outlineColor_ * Color(1, 1, 1, Color(v.color).a);  // it fades with its letter
            b.AddVertex(v);
        }
        for (int i : letters.triangles) b.triangles.push_back(first + i);
    }
}

// ---- pictures and links between the letters ------------------------------------------------------------------------------------

static constexpr const char* PictureName = "InlineSprite";

void InlineSpriteText::SetVerticesDirty() {
    Text::SetVerticesDirty();
    shown_.clear();
    pictures_.clear();
    links_.clear();
    const std::string all = ValidUtf8(text());
    for (size_t at = 0; at < all.size(); ++at) {
        size_t end = all[at] == '[' ? all.find_first_of("[]", at + 1) : all.npos;
        if (end != all.npos && all[end] == ']' && ReadTag(std::string_view(all).substr(at + 1, end - at - 1))) at = end;
        else shown_ += all[at];
    }
}
bool InlineSpriteText::ReadTag(std::string_view tag) {
    size_t sign = tag.find('&');
    auto number = sign == tag.npos ? std::nullopt : ToInteger(tag.substr(0, sign));
    if (!number || *number < -INT32_MAX) return false;
    std::string name(tag.substr(sign + 1));
    int begin = int(shown_.size());
    if (*number < 0) {
        size_t colon = std::min(name.find(':'), name.size());
        shown_ += "<color=blue>[" + name.substr(0, colon) + "]</color>";
        links_.push_back({begin, int(shown_.size()), int(-*number), name.substr(colon), {}});
        return true;
    }
    for (auto& atlas : atlases) {
        if (!atlas || atlas->number != *number || !atlas->tags.contains(name) || atlas->tags[name].empty()) continue;
        shown_ += "<quad width=1/>";  // a square as high as the letters
        pictures_.push_back({begin, atlas->tags[name], atlas->framesPerSecond});
        return true;
    }
    return false;
}

void InlineSpriteText::OnPopulateMesh(VertexBuilder& b) {
    Text::OnPopulateMesh(b);
    MeasureLinks(b);
    PlacePictures(b);
}
void InlineSpriteText::MeasureLinks(const VertexBuilder& mesh) {
    for (auto& link : links_) {
        link.boxes.clear();
        for (auto& line : lastLayout().lines) {
            std::optional<Bounds> box;
            for (int i = line.begin; i < line.end && i * 4 < mesh.VertexCount(); ++i) {
                int at = lastLayout().glyphs[i].index;
                if (at < link.begin || at >= link.end) continue;
                if (!box) box = Bounds{mesh.vertices[i * 4].position, {}};
                for (int corner : {0, 2}) box->Encapsulate(mesh.vertices[i * 4 + corner].position);
            }
            if (box) link.boxes.push_back(*box);
        }
    }
}

void InlineSpriteText::PlacePictures(const VertexBuilder& mesh) {
    images_ = GetComponentsInChildren<Image>(true);
    std::erase_if(images_, [](auto& image) { return image->name() != PictureName; });
    int used = 0;
    for (int i = 0; used < pictures_.count() && i * 4 < mesh.VertexCount(); ++i) {
        if (lastLayout().glyphs[i].index != pictures_[used].at) continue;
        if (used == images_.count()) images_.push_back(CreateObject(PictureName, transform)->AddComponent<Image>());
        auto image = images_[used++];
        Vector3 upperLeft = mesh.vertices[i * 4].position, lowerRight = mesh.vertices[i * 4 + 2].position;
        image->object->layer = object->layer;
        image->raycastTarget = false;
        image->preserveAspect(true);
        image->rectTransform()->sizeDelta({lowerRight.x - upperLeft.x, upperLeft.y - lowerRight.y});
        image->transform->localPosition((upperLeft + lowerRight) / 2);
    }
    for (int i = 0; i < images_.count(); ++i) images_[i]->enabled(i < used);
    Update();
}
void InlineSpriteText::Update() {
    for (int i = 0; i < pictures_.count() && i < images_.count(); ++i) {
        auto& frames = pictures_[i].frames;
        if (images_[i])
            images_[i]->sprite(frames[size_t(std::max(0., Time::unscaledTime() * pictures_[i].framesPerSecond)) % frames.size()]);
    }
}

void InlineSpriteText::OnPointerClick(PointerEvent& event) {
    Vector2 point;
    if (!UiGeometry::ScreenToLocalPoint(rectTransform(), event.position, event.pressCamera(), point)) return;
    for (auto& link : links_)
        for (auto& box : link.boxes)
            if (box.Contains(point)) return onLinkClick.Invoke(link.number, link.value);
}

}
