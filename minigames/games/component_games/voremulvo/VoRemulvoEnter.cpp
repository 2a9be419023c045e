#include "minigames/games/component_games/voremulvo/VoRemulvoEnter.h"
#include "engine/draw/particles.h"

DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoEnter, trelm::Enter) { VIEWS(Instance) }
DESCRIBE(DezoroRevo::VoRemulvo::CGameObjectPingPong, trelm::CSceneObjectPingPong) {
    FIELDS(IsAttachGO, AttachCol, OnCupExit, AttachGO, ParentGo)
    STATE(timer)
}

namespace DezoroRevo::VoRemulvo {

Copy voremulvo(TrelmGame::Facts(), {.space = "DezoroRevo.VoRemulvo",
                                    .carries = {{classOf<SfxMgr>, "UI.TrelmSfxMgr"},
                                                {classOf<VfxMgr>, "SelvaVfxMgr"},
                                                {classOf<CameraMgr>, "CameraMgr"},
                                                {classOf<CSceneObjectRotate>, "CGameObjectRotate"}},
                                    .underHubOnly = true,
                                    .restoresFrameRate = false,
                                    .publishesFrameRate = false,
                                    .warnsOfStrangers = false,
                                    .languages = {"zh", "en", "en", "en"},
                                    .caretIsComma = true,
                                    .project = "VoRemulvo",
                                    .hiddenShaders = false});

void CGameObjectPingPong::Start() {
    CSceneObjectPingPong::Start();
    if (ScaleOnOff) ApplyScale(0);
    if (IsAttachGO) OnCupExit->onCollideExit.Add({this, &CGameObjectPingPong::OnExit});
}

void CGameObjectPingPong::Update() {
    if (isPositionStart) timer += Time::frameTime();
    CSceneObjectPingPong::Update();
}

void CGameObjectPingPong::OnExit(const Collision2D& collision) {
    if (collision.collider == AttachCol) AttachGO->transform->SetParent(ParentGo->transform);
}

void PlaySound(const std::string& name, float seconds) {
    if (auto sounds = TrelmGame::GetMgr<SfxMgr>()) sounds->PlaySfxForAWhile(name, seconds);
}

Ref<ParticleSystem> PlayEffect(const std::string& name, float seconds, Vector3 position, std::optional<Vector3> scale) {
    const auto effects = TrelmGame::GetMgr<VfxMgr>();
    return effects ? effects->PlayVfxForAWhile("003_MINI_EF_build_" + name, seconds, position, {}, scale) : nullptr;
}

}
