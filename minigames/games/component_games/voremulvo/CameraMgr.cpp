#include "minigames/games/component_games/voremulvo/CameraMgr.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"

DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoCameraFollow, trelm::TrelmMono) {
    STATE(height)
    METHODS(UpdateCameraPos)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoScreenAdjust, trelm::TrelmMono) {}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoRandomBG, trelm::TrelmMono) { FIELDS(listSprite, renderer) }

namespace DezoroRevo::VoRemulvo {

void VoRemulvoCameraFollow::UpdateCameraPos(float highest) {
    height = highest;
    Tweens::KillTarget(transform);  // two at once make it jerk
    Tweens::MoveY(transform, height, 1);
}

void VoRemulvoScreenAdjust::Start() {
    const Vector3 place = transform->position();
    transform->position({place.x * Screen::aspect() / UsualShape, place.y, place.z});
}

void VoRemulvoRandomBG::Start() {
    if (!listSprite.empty()) renderer->sprite = listSprite[Random::Range(0, listSprite.count())];
}

}
