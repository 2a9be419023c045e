#include "minigames/games/board_and_chase/tiskera/RingBehaviourLogic.h"
#include "minigames/games/board_and_chase/tiskera/Panels.h"
#include "minigames/games/board_and_chase/tiskera/Pedestal.h"
#include "minigames/games/board_and_chase/tiskera/Services.h"
#include "engine/data/text.h"

DESCRIBE(Tiskera::AddRingC, engine::Component) { FIELDS(needInsDragBox, needInsPedestal) }
DESCRIBE(Tiskera::AddPedestal, engine::Component) {}
DESCRIBE(Tiskera::RingBehaviourLogic, engine::Component) {
    FIELDS(starVFX, dragFinger, ClickFinger, clickFingerNum)
    STATE(m_camera, tiskeraLevelEnter, clickFingerClone)
    STATICS(RingNumber)
    VIEWS(Instance)
}

namespace Tiskera {

constexpr int SetUpLayer = 16;
constexpr float PegHeight = -0.1f;

void AddRingC::StartInitRing() {
    for (auto& group : transform->children()) {
        auto ring = group->child(0)->object;
        ring->AddComponent<Ring>();
        ring->AddComponent<AddPedestal>()->generateBox(needInsDragBox, needInsPedestal);
    }
    LogInfo(Format("成功为{}个皮绳创建了碰撞体和底座", transform->childCount()));
    StartRoutine(InitRingInfo());
}

Routine AddRingC::InitRingInfo() {
    co_await EndOfFrame();
    TiskeraEnter::Instance()->guidePanel->ShowGuidePanel();
}

void AddPedestal::generateBox(Ref<SceneObject> needInsDragBox, Ref<SceneObject> needInsPedestal) {
    auto ring = GetComponent<Ring>();
    ring->MeshCoverUpdate();
    object->layer = SetUpLayer;  // alone there, so that the rays meet no other ring
    for (bool isHead : {true, false}) {
        auto& tip = ring->TipAt(isHead);
        const std::string name = isHead ? "Head" : "End";
        const Vector3 outwards = transform->right() * -tip.inwards;
        auto feel = [&](float behind) { return Cast(transform->position() - transform->right() * behind, outwards, SetUpLayer); };
        if (auto hit = feel(0.04f)) {
            auto handle = Instantiate(needInsDragBox, hit.point, transform->rotation(), transform);
            handle->name("DragBox" + name);
            tip.dragBox = handle->GetComponent<DragBox>();
            tip.dragBox->isHead = isHead;
            tip.restPos = handle->transform->localPosition();
        }
        if (auto hit = feel(isHead ? 0.04f : 0.08f)) {
            Vector3 place = hit.point - outwards * PegInset;
            auto peg = Instantiate(needInsPedestal, {place.x, PegHeight, place.z}, Quaternion::identity, transform->parent());
            peg->name("Pedestal" + name);
            tip.pedestal = peg->GetComponent<Pedestal>();
            tip.pedestal->ring = ring;
            tip.pedestal->isHead = isHead;
        }
    }
    object->layer = RingLayer;
}

void RingBehaviourLogic::Start() {
    RingNumber = transform->childCount();
    m_camera = transform->parent()->child(0)->GetComponent<Camera>();
    m_camera->eventMask = ~(1 << RingLayer);
    tiskeraLevelEnter = GetComponentInParent<TiskeraLevelEnter>();
    ShowGuidAnimation(clickFingerNum);
}

int RingBehaviourLogic::GetLevelNum() const { return std::atoi(Replace(transform->parent()->name(), "(Clone)", "").substr(5).c_str()); }

void RingBehaviourLogic::ShowGuidAnimation(int ring) {
    if (GetLevelNum() > 1) return;
    auto rings = GetComponentsInChildren<Ring>();
    if (ring >= 0 && ring < rings.count()) rings[ring]->ClickGuideAnimationShow(rings[ring]->head.pedestal->transform);
}

void RingBehaviourLogic::CountFreed() {
    if (--RingNumber != 0) return;
    TiskeraEnter::Instance()->WinIsSure();
    PlayAudios::Instance()->PlaySound(Won, false);
    StartCloseCurLevel();
    auto confetti = EffectManager::Instance()->PlayLevelCompleteFire({0, 0, 1.23f}, 1.2f, transform->parent());
    confetti->transform->LookAt(m_camera->transform->position());
}

Routine RingBehaviourLogic::DelayCloseCurrentLevel() {
    co_await EndOfFrame();
    LogInfo("Com");
    if (!TiskeraEnter::Instance()->finished()) tiskeraLevelEnter->OnWin();  // a level that the host has failed stays lost
}

}
