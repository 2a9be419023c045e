/*
 * Multiplies the few drawn worm pictures into all directions and picks one for a part by its type
 * and its two neighbours. WormSkinMgr::Start fills soList2 with finished copies of the skins in
 * soList, and the worm draws from those.
 */
#include "minigames/games/component_games/voskitteron/Skins.h"
#include "engine/data/deep-copy.h"

DESCRIBE(DezoroRevo::VoSkitteron::EWormPart) { VALUES(Head, Tail, Body) }
DESCRIBE(DezoroRevo::VoSkitteron::ENear) { VALUES(Error, None, Left, Down, Right, Up) }
DESCRIBE(DezoroRevo::VoSkitteron::WormPartSkin) { FIELDS(eType, eNear1, eNear2, sprite, offset, notMirror, flip, angle) }
DESCRIBE(DezoroRevo::VoSkitteron::WormSkinSo, engine::DataAsset) {
    FIELDS(isDog, animController, mouthController, face, win, lose, eat, partPresetList)
    STATE(partPresetList2)
    METHODS(GenerateAllDirection)
}
DESCRIBE(DezoroRevo::VoSkitteron::WormSkinMgr, trelm::TrelmMonoSingleton) {
    FIELDS(soList)
    STATE(soList2)
}

namespace DezoroRevo::VoSkitteron {

// Error and None stay as they are; the others go round Left, Down, Right, Up. Up by one quarter:
// (4 - 1 + 1) % 4 + 1 = 1, Left.
static ENear Turned(ENear near, int quarters) { return near < ENear::Left ? near : ENear((int(near) - 1 + quarters) % 4 + 1); }

void WormSkinSo::GenerateAllDirection() {
    for (const WormPartSkin& preset : partPresetList)
        for (int quarters = 0; quarters < 4; ++quarters) {
            WormPartSkin skin = preset;
            skin.eNear1 = Turned(preset.eNear1, quarters);
            skin.eNear2 = Turned(preset.eNear2, quarters);
            skin.angle += 90 * float(quarters);
            partPresetList2.Add(skin);
            // The same picture and angle with the neighbours exchanged. A Left/Right preset thus
            // yields Right/Left twice, here and at two quarters, and GetRandomByType draws between
            // them.
            std::swap(skin.eNear1, skin.eNear2);
            if (!preset.notMirror) partPresetList2.Add(skin);
        }
}

std::optional<WormPartSkin> WormSkinSo::GetRandomByType(EWormPart eType, ENear eNear1, ENear eNear2) const {
    List<WormPartSkin> fitting;
    for (auto& skin : partPresetList2)
        if (skin.eType == eType && skin.eNear1 == eNear1 && skin.eNear2 == eNear2) fitting.Add(skin);
    if (!fitting.empty()) return fitting[Random::Range(0, fitting.count())];
    LogError(Format("{} : {} : {}", EnumName(eType), EnumName(eNear1), EnumName(eNear2)));
    return std::nullopt;
}

void WormSkinMgr::Start() {
    for (auto& drawn : soList) {
        const auto skin = New<WormSkinSo>();
        CopyLikeMembers(*skin, *drawn);
        // It appends without clearing, so it works on the new copy and not on the drawn skin.
        skin->GenerateAllDirection();
        soList2.Add(skin);
    }
}

}
