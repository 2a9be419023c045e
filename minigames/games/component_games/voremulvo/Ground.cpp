#include "minigames/games/component_games/voremulvo/Ground.h"
#include "engine/draw/assets/texture.h"
#include "engine/math/polygon.h"
#include "engine/math/usable.h"

DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoTestSprite::TextureData) { FIELDS(width, height, array) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoTestSprite, trelm::TrelmMono) {
    FIELDS(sr, tex, col)
    STATE(offsetPos)
    METHODS(DrawSprite, GetPixelArray, DrawTexture, DrawTextureQuick, GetTexPixels, InPolygon, GetColor, SwitchTexture)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoGround, trelm::TrelmMono) {
    FIELDS(edgeCol, polyCol)
    METHODS(BeDestory, CreatSprite)
}
DESCRIBE(DezoroRevo::VoRemulvo::SceneGroundMgr, trelm::TrelmMonoSingleton) {
    FIELDS(groundGroup)
    STATE(levelIndex)
}

namespace DezoroRevo::VoRemulvo {

constexpr float PixelsPerUnit = 100;

void MyJob::Execute() {
    using Cutter = VoRemulvoTestSprite;
    colors.assign(size_t(width) * size_t(height), Color::clear);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (Cutter::InPolygon(x, y, array)) colors[x + y * width] = Cutter::GetColor(colors1, width1, height1, x, y);
}

void VoRemulvoTestSprite::DrawSprite() {
    sr->sprite = SwitchTexture(DrawTexture(tex, col->points()));
    sr->transform->localPosition(col->transform->localPosition() + offsetPos);
}

VoRemulvoTestSprite::TextureData VoRemulvoTestSprite::GetPixelArray(const List<Vector2>& outline) {
    if (outline.empty()) throw Error("a piece of ground has no outline");
    Vector3 least = outline[0], most = least;
    for (auto& point : outline) {
        least = Vector3::Min(least, point);
        most = Vector3::Max(most, point);
    }
    if (!Within(40, least) || !Within(40, most)) throw Error("a piece of ground is too large");
    offsetPos = (least + most) / 2;
    TextureData data{CeilToInt((most.x - least.x) * PixelsPerUnit), CeilToInt((most.y - least.y) * PixelsPerUnit)};
    for (auto& point : outline) data.array.Add((point - Vector2(least)) * PixelsPerUnit);
    return data;
}

Ref<Texture> VoRemulvoTestSprite::DrawTexture(Ref<Texture> tex2d, const List<Vector2>& outline) {
    const auto data = GetPixelArray(outline);
    MyJob fill{data.width, data.height, tex2d->width(), tex2d->height(), data.array, tex2d->GetPixels()};
    fill.Execute();
    return DrawTextureQuick(outline, fill.colors);
}

Ref<Texture> VoRemulvoTestSprite::DrawTextureQuick(const List<Vector2>& outline, const List<Color>& colors) {
    const auto data = GetPixelArray(outline);
    const auto texture = Texture::Create(data.width, data.height);
    texture->SetPixels(colors);
    texture->Apply();
    return texture;
}

bool VoRemulvoTestSprite::InPolygon(int x, int y, const List<Vector2>& outline) { return Encloses(outline, {float(x), float(y)}); }

Color VoRemulvoTestSprite::GetColor(const List<Color>& colors, int width, int height, int x, int y) {
    if (width < 1 || height < 1) throw Error("the ground's texture is empty");
    return colors[x % width + width * (y % height)];
}

Ref<Sprite> VoRemulvoTestSprite::SwitchTexture(Ref<Texture> texture) {
    return Sprite::Create(texture, {0, 0, float(texture->width()), float(texture->height())}, {0.5f, 0.5f});
}

void VoRemulvoGround::Start() {
    polyCol->SetPath(0, edgeCol->points());
    const auto drawn = edgeCol->transform, solid = polyCol->transform;
    solid->SetPlace(drawn->position(), drawn->rotation());
    solid->localScale(drawn->localScale());
    drawn->object->SetActive(false);
    solid->object->SetActive(true);
}

void VoRemulvoGround::BeDestory() {
    object->SetActive(false);
    PlayEffect("04_baozha02_shitou", 5, transform->position());
}

void VoRemulvoGround::CreatSprite() {
    for (auto& sprite : GetComponentsInChildren<VoRemulvoTestSprite>()) sprite->DrawSprite();
}

}
