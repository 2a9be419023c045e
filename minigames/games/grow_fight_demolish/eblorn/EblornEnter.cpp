#include "minigames/games/grow_fight_demolish/eblorn/EblornEnter.h"
#include "minigames/games/grow_fight_demolish/eblorn/PlayerCtrl.h"
#include "minigames/games/grow_fight_demolish/eblorn/Presentation.h"
#include "minigames/kits/small/NamedActions.h"

DESCRIBE(Eblorn::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(Eblorn::EblornEnter, kits::LoggingEntry) {
    STATE(originData, prompt1, prompt2)
    ALIAS(level, levelId)
    VIEWS(Instance, promptStr1, promptStr2)
}
DESCRIBE(Eblorn::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Eblorn::CameraMoveAxis) { VALUES(X, Y) }
DESCRIBE(Eblorn::GameManager, engine::Component) {
    FIELDS(CameraMove, cameraMoveAxis)
    STATE(gaming, gameOver)
    STATIC_ALIAS(instance, Instance)
    METHODS(GameSucceed, GameFailed)
    ORDER(1)  // the limbs have taken hold when it starts
}
DESCRIBE(Eblorn::UIManager, engine::Component) {
    FIELDS(btnReturn, btnRestart, fingerGuide)
    STATIC_ALIAS(instance, Instance)
    METHODS(Return, Restart)
}
DESCRIBE(Eblorn::FinishPoint, engine::Component) { FIELDS(particles) }

namespace Eblorn {

constexpr int DragGuideLevel = 1, ExtendGuideLevel = 3;

void EblornEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    Physics::IgnoreLayerCollision(LayerByName(LayerManager::HeadAndBody), LayerByName(LayerManager::Limb));
    LoadTemplate(Format("dezororevo/eblorn/prefab/levelcomponents/level{}.prefab", level), [this](Ref<Template> t) {
        BuildLevel(t);
        if (auto panel = gameObj ? gameObj->GetComponent<LevelEnter>() : nullptr; panel && panel->itemList)
            panel->Init(levelId, kits::InOrder(kits::NamedActions(this, {})));
    });
}

void EblornEnter::EndPlay() {
    if (GameManager::Instance) GameManager::Instance->GameFailed();
}

// The host hears of it while the level still stands, and may open the next one inside the message.
void EblornEnter::Close() {
    if (!EndSession()) return;
    LogInfo("Close");
    auto closed = std::exchange(gameObj, nullptr);
    ShowState(tq::GAME_STATE::NONE);
    Guarded("closing a level", [&] { messager.Try("Close", {}); });
    DestroyNow(closed);
}

void GameManager::Awake() {
    WithInstance::Awake();
    KeepAcrossScenes(object);
}

void GameManager::Start() {
    auto guide = UIManager::Instance->fingerGuide;
    int level = EblornEnter::Instance()->levelId;
    if (level == DragGuideLevel) {
        auto held = PlayerCtrl::Instance->AnchoredLimbs();
        if (held.empty()) return;
        guide->object->SetActive(true);
        guide->FingerMove(held[0]->transform);
        return;
    }
    guide->object->SetActive(level == ExtendGuideLevel);
    if (level == ExtendGuideLevel) guide->ExtendTip(guide->extendTrans);
}

void GameManager::End(const char* sound, Ref<Material> face) {
    AudioManager::Instance->PlayEffectAC(sound, false);
    gaming = false;
    gameOver = true;
    PlayerCtrl::Instance->head->GetComponent<MeshRenderer>()->material(face);
    PlayerCtrl::Instance->GameOver();
}
void GameManager::GameSucceed() {
    End("Success", PlayerCtrl::Instance->win);
    EblornEnter::Instance()->Win();
}
void GameManager::GameFailed() { End("Fail", PlayerCtrl::Instance->fail); }

void UIManager::Awake() {
    WithInstance::Awake();
    btnReturn->onClick.Add({this, &UIManager::Return});
    btnRestart->onClick.Add({this, &UIManager::Restart});
    for (auto& button : {btnRestart, btnReturn}) button->object->SetActive(false);
}
void UIManager::Return() { EblornEnter::Instance()->GiveUp(); }
void UIManager::Restart() {
    if (!GameManager::Instance->gameOver) EblornEnter::Instance()->GameEntry::Reset();
}

void FinishPoint::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != TagManager::Head || GameManager::Instance->gameOver) return;
    other->attachedBody()->isKinematic(true);
    Tweens::MoveTo(other->transform, transform->position(), 0.5f);
    for (auto& p : particles) p->Play();
    GameManager::Instance->GameSucceed();
}

}
