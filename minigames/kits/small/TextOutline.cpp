#include "minigames/kits/small/TextOutline.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"

DESCRIBE(kits::TextOutline, engine::Component) {
    FIELDS(pixelSize, outlineColor, resolutionDependant, doubleResolution, copies)
    STATE(textMesh, meshRenderer)
    METHODS(GetOffset)
}

namespace kits {

constexpr int OutlineCopies = 8;

Vector3 TextOutline::GetOffset(int i) {
    static constexpr float x[OutlineCopies] = {0, 1, 1, 1, 0, -1, -1, -1}, y[OutlineCopies] = {1, 1, 0, -1, -1, -1, 0, 1};
    i = (i % OutlineCopies + OutlineCopies) % OutlineCopies;
    return {x[i], y[i], 0.05f};
}

void TextOutline::Awake() {
    textMesh = GetComponent<TextMesh>();
    meshRenderer = textMesh;
    while (copies.count() < OutlineCopies) {
        const auto copy = CreateObject("outline", transform);
        copy->layer = object->layer;
        copies.Add(copy->AddComponent<TextMesh>());
        copies.Last()->castShadows = false;
    }
}

void TextOutline::LateUpdate() {
    const auto camera = Camera::main();
    if (!camera || !textMesh) return;
    const bool twice = resolutionDependant && std::max(Screen::width, Screen::height) > doubleResolution;
    const Vector3 place = camera->WorldToScreenPoint(transform->position());
    outlineColor.a = textMesh->color.a * textMesh->color.a;
    for (int i = 0; i < copies.count(); ++i) {
        const auto copy = copies[i];
        if (!copy) continue;
        copy->text = textMesh->text;
        copy->richText = textMesh->richText;
        copy->alignment = textMesh->alignment;
        copy->anchor = textMesh->anchor;
        copy->font = textMesh->font;
        copy->fontSize = textMesh->fontSize;
        copy->fontStyle = textMesh->fontStyle;
        copy->characterSize = textMesh->characterSize;
        copy->lineSpacing = textMesh->lineSpacing;
        copy->tabSize = textMesh->tabSize;
        copy->offsetZ = textMesh->offsetZ;
        copy->color = outlineColor;
        copy->sortingLayerName = textMesh->sortingLayerName;
        copy->sortingOrder = textMesh->sortingOrder - 1;
        copy->transform->position(camera->ScreenToWorldPoint(place + GetOffset(i) * reach * (twice ? 2 * pixelSize : pixelSize)));
    }
}

}
