#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/sprite.h"
#include "minigames/games/component_games/voskitteron/VoSkitteronEnter.h"

// How a worm is dressed: a picture for each kind of part and each way in which its neighbours lie.
namespace DezoroRevo::VoSkitteron {

enum class EWormPart { Head, Tail, Body };
enum class ENear { Error = -1, None, Left, Down, Right, Up };  // where a neighbour lies

struct WormPartSkin {
    EWormPart eType = EWormPart::Head;
    ENear eNear1 = ENear::None, eNear2 = ENear::None;  // towards the head, towards the tail
    Ref<Sprite> sprite;
    Vector2 offset;
    bool notMirror = false;  // serves only these neighbours, not the same ones exchanged
    bool flip = false;
    float angle = 0;
};

class WormSkinSo : public DataAsset {
public:
    bool isDog = false;
    Ref<AnimatorController> animController, mouthController;
    Ref<Sprite> face, win, lose, eat;    // the head's pictures
    List<WormPartSkin> partPresetList;   // as drawn
    List<WormPartSkin> partPresetList2;  // turned and mirrored, for all directions

    void GenerateAllDirection();
    std::optional<WormPartSkin> GetRandomByType(EWormPart eType, ENear eNear1, ENear eNear2) const;
};

class WormSkinMgr : public TrelmMonoSingleton {
public:
    List<Ref<WormSkinSo>> soList, soList2;  // as drawn; ready to wear

    void Start() override;
};

}
