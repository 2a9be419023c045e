/*
 * Turns each growth into a larger hole, a faster joystick and a more distant camera, and later
 * leads over to the battle. PlayerSizeUp raises fSizeLevel first, because the limits, the speed
 * and the camera are all judged by the new level, and then lets SizeUp change flastsize before the
 * rim and the rig are tweened to it. The battle is a chain in which the end of one tween starts
 * the next step: PlayerMove::StageChange, ChangeCameraBattle, then the boss's own StageChange.
 */
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "engine/animation/tween.h"
#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/GetScore.h"
#include "minigames/games/casual/tqmossivar/Monster.h"
#include "minigames/games/casual/tqmossivar/TQMossivarEnter.h"
#include "minigames/kits/starter/KitExtension.h"

using namespace engine;

DESCRIBE(TQMossivar::PlayerMove, Component) {
    STATE(StartMove, bOnmove, fPlayerLevel, fSizeLevel, fSpeedLevel, fmultspeed, flastsize, ftempsize, fcamerasize, nLevelmax, bsizemax,
          bOnsizeup, flevelID, ncount)
    METHODS(LateStart, PlayerStartMove, PlayerLevelUp, PlayerSizeUp, PlayerSpeedUp, GraduallySpeedUp, SizeUp, SizeUpEffect, CameraChange,
            StageChange)
}
DESCRIBE(TQMossivar::CameraChange, Component) {
    FIELDS(lightTran)
    STATE(bchangecameraview, bchangesmall, fmult, nstartlevel, nmaxlevel)
    METHODS(ChangeCameraView, ChangeCameraBattle, ChangeCameraFailed)
}
DESCRIBE(TQMossivar::ScailingBtn, Component) {
    FIELDS(amplification, reduce)
    METHODS(ChangeImg)
}

namespace TQMossivar {

// ---- the start -------------------------------------------------------------------------------------------------------------------

void PlayerMove::Awake() {
    Game()->playerMove = Ref(this);
    Game()->transPlayer = transform;
    // Steps of the joystick, volleys and the boss's waits are counted in frames, so their real
    // pace depends on this rate.
    Time::targetFrameRate(60);
}

void PlayerMove::Start() {
    const Levels level = LevelData::GetData();
    const float larger = float(level.nLevelSize - 1);
    flevelID = float(level.nLevelID);
    nLevelmax = level.nWeaponMaxlevel;
    fSizeLevel = fSpeedLevel = float(level.nLevelSize);
    // A level that starts large gets the speed it would have grown to: 0.15 or 0.2 for each size
    // above 1, the same as the ten steps of GraduallySpeedUp add up to. Size 3 in level 12 gives
    // 1.4, with a tiling of 0.18 and a scale of 1.8.
    fmultspeed = larger * (flevelID < 10 ? 0.15f : 0.2f) + 1;
    ftempsize = larger * 0.04f + 0.1f;
    flastsize = fcamerasize = larger * 0.4f + 1;
    Game()->blackHole->fscale = flastsize;
    // Leaves time for Rocker::Start, which changes the hole's material; LateStart then sets the
    // tiling on it.
    CallLater("LateStart", 0.05f);
}
void PlayerMove::LateStart() {
    auto hole = Game()->blackHole;
    hole->CreateMesh();
    hole->transhole->material()->mainTextureScale({ftempsize, ftempsize});
    hole->Rim()->localScale(Vector3::one * flastsize);
    hole->Rig()->localScale(Vector3::one * RigScale());
}

void PlayerMove::PlayerStartMove() {
    // Only the first touch starts the play; later ones don't set StartMove again.
    if (!std::exchange(bOnmove, true)) StartMove = true;
}

// ---- growing ---------------------------------------------------------------------------------------------------------------------

void PlayerMove::PlayerLevelUp() {
    ++Game()->levelUpNum;
    ++fPlayerLevel;
    PlayerSizeUp();
}

void PlayerMove::PlayerSizeUp() {
    // A growth that is held back is not made up for later, though PlayerLevelUp has already
    // counted it.
    if (bOnsizeup) return;
    auto hole = Game()->blackHole;
    // With M = 5, sizes up to 11 grow by full steps, 12 to 19 by small ones, and from 20 on only
    // the number rises.
    if (++fSizeLevel > float(2 * nLevelmax + 1)) bsizemax = true;
    if (Grows()) PlayerSpeedUp();
    Game()->canvasmanager->ShowTip(int(fSizeLevel));
    SoundManager::Ins()->PlaySoundByLevelUp(SoundType::sizeUP);
    if (bsizemax && !Grows()) LogInfo("到头了");
    else {
        LogInfo(bsizemax ? "软上限升级" : "正常升级");
        ftempsize += bsizemax ? 0.01f : flevelID <= 10 ? 0.03f : 0.04f;
        Tweens::TilingTo(hole->transhole->material(), {ftempsize, ftempsize}, 1);
    }
    // Has to come before the tweens below, which aim at the new flastsize. The ground is cut at
    // once, while the rim takes its time to follow.
    SizeUp();
    if (TheEdition().popsRim) {
        Tweens::Sequence()
            .Append(Tweens::ScaleTo(hole->Rim(), flastsize + 0.2f, 0.2f))
            .Append(Tweens::ScaleTo(hole->Rim(), flastsize, 0.5f));
    } else {
        LogInfo(Format("等级提升，体积变大 ：{}", fSizeLevel));
        Tweens::ScaleTo(hole->Rim(), flastsize, 1);
    }
    // Growths are collected until there are enough for one camera step, one or two depending on
    // the edition.
    if (Game()->levelUpNum >= TheEdition().growthsAStep) {
        Game()->levelUpNum = 0;
        CameraChange();
    }
    SizeUpEffect();
}

void PlayerMove::SizeUp() {
    if (bsizemax && !Grows()) return;
    auto hole = Game()->blackHole;
    // Runs from right to left: flastsize grows, then fscale takes the new value, before the mesh
    // is made again.
    hole->fscale = flastsize += bsizemax ? 0.1f : flevelID <= 10 ? 0.3f : 0.4f;
    hole->CreateMesh();
}

void PlayerMove::SizeUpEffect() {
    if (auto effect = Game()->blackHole->SizeEffect()) effect->Play();
}

void PlayerMove::PlayerSpeedUp() {
    ++fSpeedLevel;
    // Beyond the limit the gain is small and comes at once; before it, it is spread over ten
    // steps.
    if (bsizemax) fmultspeed += 0.05f;
    else GraduallySpeedUp();
    LogInfo(Format("等级提升，速度加快 ：{}", fSpeedLevel));
}
void PlayerMove::GraduallySpeedUp() {
    // The eleventh call adds nothing and only resets the counter for the next growth. The ten
    // before it are 0.15 seconds apart and call each other.
    if (ncount > 9) {
        ncount = 0;
        return;
    }
    ++ncount;
    fmultspeed += flevelID < 10 ? 0.015f : 0.02f;
    CallLater("GraduallySpeedUp", 0.15f);
}

// ---- the camera ------------------------------------------------------------------------------------------------------------------

void PlayerMove::CameraChange() {
    auto view = Game()->cameraChange;
    auto step = [](float scale) { Tweens::ScaleTo(Game()->blackHole->Rig(), scale, 1); };
    if (bsizemax) {
        // Past the limit only odd sizes move the rig, by 0.1 for every two growths. The hole gains
        // 0.2 in that time, so the rig keeps to half its growth, as in RigScale.
        if (!Grows() || int(fSizeLevel) % 2 == 0) return;
        if (view->bchangesmall) step(fcamerasize);
        fcamerasize += 0.1f;
        return;
    }
    const int farthest = view->nmaxlevel, now = int(fSizeLevel) - 2;
    // The near view follows RigScale. The far one stays 0.4 beyond it, unless it was chosen within
    // two sizes of nmaxlevel: then it already stands at its farthest and is left there.
    if (view->bchangesmall) step(RigScale());
    else if (farthest > view->nstartlevel + 2 && farthest > now) step(RigScale() + 0.4f);
    else if (farthest == now) step(float(farthest + 1) * 0.2f + 1);
    fcamerasize += 0.2f;
}

void CameraChange::Start() {
    static constexpr const char* skies[] = {"#083300", "#1F0030", "#241900", "#0048B9"};
    const Levels level = LevelData::GetData();
    // Set before the return, since the view needs it in editions without looks too.
    nstartlevel = level.nLevelSize;
    if (!TheEdition().hasLooks) return;
    auto camera = GetComponent<Camera>();
    camera->clearFlags = ClearFlags::SolidColor;
    camera->backgroundColor = starter::KitExtension::ToColor(skies[level.Look(std::size(skies))]);
}

void CameraChange::ChangeCameraView() {
    // Presses are ignored until the tween has ended and ViewChanged clears the flag.
    if (std::exchange(bchangecameraview, true)) return;
    auto hole = Game()->playerMove;
    // From here on bchangesmall means the view that is being entered.
    bchangesmall = !bchangesmall;
    nstartlevel = int(hole->fSizeLevel);
    if (!bchangesmall) {
        LogInfo(std::to_string(nstartlevel));
        nmaxlevel = 2 * hole->nLevelmax + 2;
    }
    // With M = 5 nmaxlevel is 12. The far view chosen at size 9 gives a scale of 3; from size 10
    // on it is fixed at 3.6. As the view starts near, nmaxlevel is known before the first way
    // back.
    const bool within = nstartlevel + 2 < nmaxlevel;
    const float scale = bchangesmall ? (within ? fmult * float(nstartlevel - 1) + 1 : hole->fcamerasize)
                                     : fmult * float(within ? nstartlevel + 1 : 2 * hole->nLevelmax + 3) + 1;
    Tweens::ScaleTo(Game()->blackHole->Rig(), scale, 1).OnComplete({this, &CameraChange::ViewChanged});
}

// Goes by the current view, so a call before ChangeCameraView shows the picture for the view being
// left.
void ScailingBtn::ChangeImg() { GetComponent<Image>()->sprite(Game()->cameraChange->bchangesmall ? amplification : reduce); }

// ---- the battle ------------------------------------------------------------------------------------------------------------------

void PlayerMove::StageChange() {
    auto hole = Game()->blackHole;
    if (TheEdition().centersBattle) hole->transform->localPosition({});
    // At 0.01 a weapon, 150 weapons give 2.5, and from 200 on it stays at 3. An edition with 0
    // fights with a hole of scale 1.
    hole->fscale = std::min(1 + TheEdition().rimAWeapon * float(Game()->getScore->weaponNum), 3.f);
    hole->CreateMesh();
    Tweens::ScaleTo(hole->Rig(), 1, 0.5f);
    Tweens::ScaleTo(hole->Rim(), hole->fscale, 0.5f);
    Tweens::TilingTo(hole->transhole->material(), {0.1f, 0.1f}, 0.5f);
    Tweens::LocalMoveY(transform->child(2), -0.1f, 0.5f)
        .OnComplete({Game()->cameraChange.get(), &TQMossivar::CameraChange::ChangeCameraBattle});
}

void CameraChange::ChangeCameraBattle() {
    if (lightTran) lightTran->transform->localEulerAngles({55, -320.025f, -79.238f});
    const Vector3 place = transform->localPosition();
    Tweens::RotateTo(transform, Vector3(5, 0, 0), 1);
    Tweens::LocalMoveZ(transform, place.z - 0.2f, 1);
    // The three tweens run together for a second; this one alone carries the call that brings the
    // boss.
    Tweens::LocalMoveY(transform, place.y - 0.3f, 1).OnComplete({Game()->monster.get(), &Monster::StageChange});
}

void CameraChange::ChangeCameraFailed() {
    Tweens::LocalMoveY(transform, transform->localPosition().y - 0.05f, 1);
    Tweens::RotateTo(transform, Vector3(5, 0, -70), 2).SetEase(Ease::OutElastic);
}

}
