#pragma once
#include "engine/draw/sprite.h"
#include "minigames/games/component_games/voremulvo/VoRemulvoEnter.h"

namespace DezoroRevo::VoRemulvo {

// Lifts its camera as the structure grows.
class VoRemulvoCameraFollow : public TrelmMono {
public:
    float height = 0;

    void UpdateCameraPos(float highest);
};

// Moves its object outwards on a wide screen, and inwards on a narrow one.
class VoRemulvoScreenAdjust : public TrelmMono {
    void Start() override;
};

// Shows any of its pictures.
class VoRemulvoRandomBG : public TrelmMono {
public:
    List<Ref<Sprite>> listSprite;
    Ref<SpriteRenderer> renderer;

    void Start() override;
};

}
