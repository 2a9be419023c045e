#include "minigames/games/board_and_chase/chase/ChessManager.h"
#include "minigames/games/board_and_chase/chase/Panels.h"
#include "minigames/games/board_and_chase/chase/Scenery.h"

DESCRIBE(RoTrovadin::MovePoint, Chase::MovePoint) { FIELDS(jiantou) }
DESCRIBE(RoTrovadin::ChessManager, Chase::Referee) {
    FIELDS(lightList, hideTheif, normalBox)
    ORDER(-1)  // the lights must know who stands at them before they start
}
DESCRIBE(RoTrovadin::PlayerController, Chase::PlayerController) { STATE(isMouseChoose, isRed) }
DESCRIBE(RoTrovadin::PoliceManager, Chase::PoliceManager) { STATE(scale) }

namespace RoTrovadin {

constexpr int LastLevelWithFailTip = 5;

// With its feet on its point.
static void Stand(Ref<BaseController> figure) {
    figure->rectTransform()->pivot({0.5f, 0.2f});
    figure->transform->position(figure->NowPoint->transform->position());
    figure->transform->localScale(Vector3::one * 0.9f);
    figure->Instance<ChessManager>()->CheckInLight(figure);
}

// ---- points ----------------------------------------------------------------------------------------------------------------------

void MovePoint::Highlight(bool on) {
    for (int child : {0, 3, 4}) transform->child(child)->object->SetActive(on);
    if (on) DoMoveY();
}

// It never ends, so a second one would only fight it.
void MovePoint::DoMoveY() {
    if (!Tweens::IsTweening(jiantou)) Tweens::LocalMoveY(jiantou, 50, 1.5f).SetLoops(-1, LoopKind::Yoyo);
}

void MovePoint::ShowLight(bool red) {
    transform->child(1)->object->SetActive(red);
    transform->child(2)->object->SetActive(!red);
}

// ---- a turn ----------------------------------------------------------------------------------------------------------------------

void ChessManager::Start() {
    ChangeSprite();
    Instance<GameManager>()->failCallBack.Add({this, &ChessManager::OnEscape});
}

void ChessManager::ChangeSprite() {
    const int skin = Instance<LevelController>()->skin();
    auto sprites = Instance<SpriteManager>();
    Stand(theif);
    Instance<PoliceManager>()->ChangeSprite();
    for (auto& grandma : grandmas) {
        grandma->GetComponent<Image>()->sprite(sprites->grandmaSprites[skin]);
        Stand(grandma);
    }
    for (auto& box : boxs) {
        normalBox = sprites->boxSprites[skin];
        hideTheif = sprites->hideBoxSprites[skin];
        ShowBox(box, false);
    }
    if (skin != 1) return;
    for (auto& light : lightList) {
        light->spriteList = sprites->lightsSprites;
        light->InitSprite();
    }
}

void ChessManager::Update() {
    if (isGameOver || !std::exchange(isPlayerMove, false)) return;
    if (Trapped()) return End(true);
    TehifMove();
    GrandMaMove();
    for (auto& light : lightList) light->UpdateState();
    PassIfStuck();
}

// The thief ignores the lights' colours: their points stay open until ReSetPoint.
bool ChessManager::Trapped() {
    for (auto& grandma : grandmas) CheckInLight(grandma);
    for (auto& light : lightList)
        if (!light->isAnyHide) light->NowPoint->isEnpty = true;
    return !IsTheifCanMove();
}

// Follows Trapped, which has opened the lights for him.
void ChessManager::TehifMove() {
    auto guide = Instance<Guide>();
    auto nextTheifPoint = StepTowardsExit();
    if (!nextTheifPoint) {
        nextTheifPoint = AnyMove(theif->NowPoint);
        if (guide && guide->tutorial() && guide->index == 0) nextTheifPoint = guide->canMovePoint[2];
    }
    Instance<Chase::PointManager>()->ClearAllPoint();
    LeaveBox();
    CheckLeaveLight(theif);
    theif->move(nextTheifPoint);
    if (guide) guide->UpdateGuide();
    ReSetPoint();
    EnterBox();
    if (nextTheifPoint->pointType == Chase::E_PointType::Exit) {
        if (guide) guide->CheckHide();
        End(false);
        return LogInfo("失败");
    }
    LeaveGrandmas();
    if (Trapped()) {
        End(true);
        LogInfo("gameover");
    }
    ReSetPoint();  // also at the end: the grandmas move once more
}

void ChessManager::GrandMaMove() {
    for (auto& grandma : grandmas) {
        if (grandma->NowPoint == theif->NowPoint) grandma->isTheifHide = true;
        else if (!isInLight(grandma)) {
            CheckLeaveLight(grandma);
            Wander(grandma);
            CheckInLight(grandma);
        }
        Instance<Chase::PointManager>()->ClearAllPoint();
    }
}

bool ChessManager::isInLight(Ref<BaseController> controller) const {
    return std::ranges::any_of(lightList, [&](auto& light) { return light->NowPoint == controller->NowPoint && light->holds(); });
}

void ChessManager::MarkLights(Ref<BaseController> controller, bool taken) {
    for (auto& light : lightList)
        if (light->NowPoint == controller->NowPoint) light->isAnyHide = taken;
}

void ChessManager::ReSetPoint() {
    CheckInLight(theif);
    for (auto& light : lightList) light->ResetNowEnptyState();
    ResetGrandma();
    ResetBoxs();
}

void ChessManager::ShowBox(Ref<AIController> box, bool withThief) { box->GetComponent<Image>()->sprite(withThief ? hideTheif : normalBox); }

void ChessManager::End(bool won) {
    isGameOver = true;
    Instance<GameManager>()->GameOver(won);
}

void ChessManager::OnEscape() {
    quence = Escape().OnComplete({this, &ChessManager::AfterEscape});
    Instance<MusicManager>()->PlayMusic(Chase::Escaped);
}

void ChessManager::AfterEscape() {
    auto level = Instance<GameManager>()->levelEnter;
    if (Instance<LevelController>()->CurrentLevelNum > LastLevelWithFailTip) return level->OnFail();
    Instance<GamePanel>()->ShowFailTip();
    Tweens::AnchoredMoveY(theif->rectTransform(), EscapeHeight, EscapeSeconds).OnComplete({level.get(), &LevelEnter::OnFail});
}

// ---- the police ------------------------------------------------------------------------------------------------------------------

void PlayerController::Start() { Instance<GameManager>()->successCallBack.Add({this, &PlayerController::Cheer}); }

void PlayerController::move(Ref<Chase::MovePoint> point) {
    auto chess = Instance<ChessManager>();
    chess->CheckLeaveLight(this);
    Chase::PlayerController::move(point);
    chess->CheckInLight(this);
}

void PlayerController::OfferMoves() {
    if (!Instance<ChessManager>()->isInLight(this)) NowPoint->GetCanMovePoint();
}

void PlayerController::Press() {
    if (isChoose || Instance<GameManager>()->levelEnter->isGameOver() || Instance<ChessManager>()->isGameOver) return;
    if (auto guide = Instance<Guide>(); guide && guide->tutorial() && !guide->CheckChoose(this)) return;
    Chase::PlayerController::Press();
    isMouseChoose = true;
}

void PlayerController::Drag() {
    if (!Instance<ChessManager>()->isGameOver) Chase::PlayerController::Drag();
}

void PlayerController::Release() {
    isMouseChoose = false;
    Chase::PlayerController::Release();
}

void PlayerController::ShowChosen() {
    ChangeImage(isChoose ? Chosen : Normal);
    isChoose ? DoScale() : CancelScale();
}

void PlayerController::DoScale() {
    if (!tween.active()) tween = Tweens::ScaleTo(transform, transform->localScale() * 1.1f, 0.3f).SetLoops(-1, LoopKind::Yoyo);
}

void PlayerController::CancelScale() {
    if (!tween.active()) return;
    std::exchange(tween, {}).Kill();
    transform->localScale(Instance<PoliceManager>()->scale);
}

void PlayerController::ChangeImage(int index) {
    if (!isRed) GetComponent<Image>()->sprite(Instance<GamePanel>()->sprites[index]);
}

void PlayerController::Cheer() {
    auto game = Instance<GameManager>();
    game->FX_Success->SetActive(true);
    Hop().OnComplete({game->levelEnter.get(), &LevelEnter::OnWin});
}

void PoliceManager::MovePolice(Ref<Chase::MovePoint> point) {
    if (auto guide = Instance<Guide>()) guide->CheckHide();
    Chase::PoliceManager::MovePolice(point);
}

void PoliceManager::ChangeSprite() {
    for (auto& police : polices) Stand(police);
    scale = polices[0]->transform->localScale();
}

}
