#include "minigames/games/board_and_chase/chase/Lostrava.h"

DESCRIBE(Lostrava::LostravaEnter, Chase::ChaseEntry) { VIEWS(Instance) }
DESCRIBE(PexLostrava::LostravaEnter, Chase::ChaseEntry) { VIEWS(Instance) }
DESCRIBE(Lostrava::GamePanel, Chase::Member) {
    FIELDS(btnRestart, btnBack, btnVirbrator, txtLevel, btnImg, imgSuccess, imgFail, vibratorOnSprite, vibratorOffSprite)
    METHODS(UpdateInfo)
}
DESCRIBE(Lostrava::LevelEnter, engine::Component) { FIELDS(GamePanel) }
DESCRIBE(Lostrava::GameManager, Chase::Referee) { FIELDS(grandma, box, hideTheif) }
DESCRIBE(Lostrava::PlayerController, Chase::PlayerController) {}
DESCRIBE(Lostrava::MusicManager, Chase::MusicManager) {}

namespace Lostrava {

Entry::Entry(const char* assets) {
    tellsEach = true;
    folder = assets;
    level = "Level: ";
    str = "Help the police catch the theif！";
}

void Entry::LoadLevel() {
    LoadTemplate(PathOf(Format("prefab/levelcomponents/level{}", levelId)), [this](Ref<Template> root) {
        if (!BuildRoot(root)) return;
        btnLable["Reset"] = btnLable["Open"];
        gameObj->GetComponent<LevelEnter>()->Init(*this);
        Furnish();
    });
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

void GamePanel::Init(const Entry& entry) {
    txtLevel->text(Format("{}{}", entry.level, entry.levelId));
    transform->Find("txtTitle")->GetComponent<Text>()->text(entry.str);
    btnRestart->onClick.Add(entry.btnLable.at("Reset"));
    btnBack->onClick.Add(entry.btnLable.at("Close"));
    auto ending = [&](bool won) {
        return [self = Ref(this), won, tell = entry.btnLable.at(won ? "Success" : "Fail")] {
            self->SetHide();
            self->ShowEndImg(won);
            tell();  // last, as the host may close the level
        };
    };
    Instance<GameManager>()->failCallBack.Add(ending(false));
    Instance<GameManager>()->successCallBack.Add(ending(true));
}

void GamePanel::SetHide() {
    GetComponentInParent<UiRaycaster>()->enabled(false);
    btnRestart->object->SetActive(false);
    btnBack->object->SetActive(false);
}

void GamePanel::ShowEndImg(bool isSuccess) {
    auto picture = isSuccess ? imgSuccess : imgFail;
    picture->object->SetActive(true);
    Tweens::FadeTo(picture, 1, 1).SetDelay(0.5f);
}

// ---- a turn ----------------------------------------------------------------------------------------------------------------------

void GameManager::Awake() {
    Referee::Awake();
    if (grandma) grandmas = {grandma};
    if (box) boxs = {box};
}

void GameManager::Update() {
    if (isGameOver || !std::exchange(isPlayerMove, false)) return;
    if (!IsTheifCanMove()) return End(true);

    auto nextPoint = StepTowardsExit();
    if (!nextPoint) nextPoint = AnyMove(theif->NowPoint);
    LeaveBox();
    theif->move(nextPoint);
    ResetGrandma();
    ResetBoxs();
    EnterBox();
    if (nextPoint->pointType == Chase::E_PointType::Exit) return End(false);

    auto board = Instance<Chase::PointManager>();
    board->ClearAllPoint();
    LeaveGrandmas();
    if (!IsTheifCanMove()) return End(true);
    ResetGrandma();
    ResetBoxs();
    GrandMaMove();
    board->ClearAllPoint();
    PassIfStuck();
}

void GameManager::GrandMaMove() {
    if (!grandma) return;
    if (grandma->NowPoint == theif->NowPoint) grandma->isTheifHide = true;
    else Wander(grandma);
}

void GameManager::ShowBox(Ref<AIController> which, bool withThief) {
    hideTheif->SetActive(withThief);
    which->object->SetActive(!withThief);
}

void GameManager::End(bool won) {
    isGameOver = true;
    if (!won) Escape();
    Instance<MusicManager>()->PlayMusic(won ? Chase::Caught : Chase::Escaped);
    LogInfo(won ? "gameover" : "失败");
    (won ? successCallBack : failCallBack)();
}

void PlayerController::Awake() {
    Chase::PlayerController::Awake();
    Instance<GameManager>()->successCallBack.Add({this, &PlayerController::Cheer});
}

void MusicManager::PlayMusic(int index) {
    constexpr float lifetime = 1.5f;
    auto source = object->AddComponent<AudioSource>();
    source->clip(clips[index]);
    source->Play();
    Destroy(source, lifetime);
}

}

// The level plays without it too, so a missing one is no error.
void PexLostrava::LostravaEnter::Furnish() {
    using namespace engine;
    loader(PathOf("art/prefabs/background"), [this](Ref<Object> asset) {
        auto canvas = gameObj ? gameObj->transform->Find("Canvas") : nullptr;
        if (auto background = As<Template>(asset); background && canvas) Instantiate(background, canvas)->transform->SetFirst();
    });
}
