#include "minigames/kits/small/Scenery.h"
#include "engine/draw/lines.h"

DESCRIBE(kits::Move, engine::Component) {
    FIELDS(speed, moveArea, rightFlag, weiyan, isReverce)
    STATE(tempScale)
}
DESCRIBE(kits::TextureOffset, engine::Component) {
    FIELDS(moveSpeed)
    STATE(mat)
}

namespace kits {

void Move::Awake() {
    tempScale = transform->localScale();
    PointSmoke();
}

void Move::Update() {
    Vector3 place = transform->localPosition();
    place.x += rightFlag ? speed : -speed;
    transform->localPosition(place);
    if (rightFlag ? place.x < moveArea.y : place.x > moveArea.x) return;
    rightFlag = !rightFlag;
    float width = std::abs(tempScale.x);
    transform->localScale({rightFlag != isReverce ? width : -width, tempScale.y, tempScale.z});
    PointSmoke();
}

void Move::PointSmoke() {
    if (auto smoke = weiyan ? weiyan->GetComponent<ParticleSystem>() : nullptr) smoke->shapeRotation = {0, rightFlag ? -90.f : 90.f, 0};
}

void TextureOffset::Awake() {
    if (auto line = GetComponent<LineRenderer>()) mat = line->material();
}

void TextureOffset::Update() {
    if (mat) mat->mainTextureOffset({mat->mainTextureOffset().x - moveSpeed, 0});
}

}
