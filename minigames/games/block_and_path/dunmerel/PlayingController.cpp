#include "minigames/games/block_and_path/dunmerel/PlayingController.h"
#include "engine/data/preferences.h"
#include "engine/math/usable.h"
#include "engine/ui/pointer.h"
#include "engine/ui/touch-gestures.h"
#include "minigames/games/block_and_path/dunmerel/BlockController.h"
#include "minigames/games/block_and_path/dunmerel/Boosters.h"
#include "minigames/games/block_and_path/dunmerel/Effects.h"
#include "minigames/games/block_and_path/dunmerel/TutorialManager.h"

using namespace engine;

DESCRIBE(Dunmerel::GameState) { VALUES(NONE, WATING, PLAY, OTHER_SCREEN) }
DESCRIBE(Dunmerel::BlockState) {
    VALUES(NONE, MOVE_NEXT_LINE, FALL, DELETE_LINE, RESTART_GAME, SECOND_CHANCE, GAME_OVER, TUTORIAL, SHOW_GAME_OVER_POPUP)
}
DESCRIBE(Dunmerel::GridList) { FIELDS(gridList) }
DESCRIBE(Dunmerel::BlockContainer) { FIELDS(blocks) }
DESCRIBE(Dunmerel::STimer) { METHODS(Schedule, StopSchedule, Tick, Clear) }
DESCRIBE(Dunmerel::PlayingController, Component, Dunmerel::ISetUpWhenPlay) {
    FIELDS(GameCamera, level, bestScoreText, currentScoreText, process, MoveGuide_Board_1, MoveGuide_Board_2, warningArea8x10,
           warningArea10x12, anicurve)
    STATE(MoveGuide, warningArea, gridInGame, BlocksInGame, currentGameState, _blockState, prevUpdateBlockState, finishStateInBoard,
          blockFallInBoard, destroyLineInBoard, tutorialStep2, pauseGame, waitTimeNextLine, score, comboBlockLine, currentScore, highScore)
    STATE(blockDrag, selectedBlock, shadowBlock, FirstSelectPoint, FirstBlockPoint, originPositionBlock, selectedPositionBlock,
          blockMovePointMin, blockMovePointMax)
    STATICS(gridWidth, gridHeight)
    STATIC_ALIAS(instance, Instance)
    METHODS(SetUp, OnTouchStart, OnDrag, OnTouchEnd, SelectedAndDragBlock, UpdateAllGridInGame, CLearAllGrid, GetListObjPositionY,
            HasObjLimitHeight, VisibleWarningArea, RemoveBlockInBoard, NewGame, ClearAllDataBeginGame, SetBlockState, SetStateGame,
            ResetManualUpdate, MoveNextLine, BlockFall, DeleteLine, UpdateScore, GetLineWhenBoardEmpty)
    METHODS(DeleteAllBlock, CreateBlockTutorialStep2, PauseGame, GameOver, RestartGame, SecondChance, GoToMainMenu)
}

namespace Dunmerel {

constexpr float MoveTime = 0.3f;  // of a rise and of a fall

// ---- small helpers -------------------------------------------------------------------------------------------------------------

static Routine RunLater(float delay, Callback<void()> task) {
    co_await Seconds(delay);
    task.Try();
}
void STimer::Schedule(Ref<Component> owner, float delay, Callback<void()> task) {
    if (owner->object->active()) owner->StartRoutine(RunLater(delay, task));
}
bool STimer::Tick(float dt) {
    running += dt;
    if (running <= alarm) return false;
    running = 0;
    return true;
}

// ---- set-up --------------------------------------------------------------------------------------------------------------------

void PlayingController::Awake() {
    WithInstance::Awake();
    Time::targetFrameRate(60);
    LogWarning(name());
    TouchGestures::OnStart.Add({this, &PlayingController::OnTouchStart});
    TouchGestures::OnDrag.Add({this, &PlayingController::OnDrag});
    TouchGestures::OnEnd.Add({this, &PlayingController::OnTouchEnd});
}
void PlayingController::OnDestroy() {
    WithInstance::OnDestroy();
    Time::targetFrameRate(30);
    TouchGestures::OnStart.Remove({this, &PlayingController::OnTouchStart});
    TouchGestures::OnDrag.Remove({this, &PlayingController::OnDrag});
    TouchGestures::OnEnd.Remove({this, &PlayingController::OnTouchEnd});
}

void PlayingController::Start() {
    GameController::Instance->AddSetUpWhenPlay(this);
    level->text(DunmerelEnter::Instance()->LevelStr());
}

void PlayingController::SetUp() {
    gridInGame.clear();
    for (int y = 0; y < Bounded(gridHeight, LongestSide); ++y) gridInGame.Add({List<Ref<SceneObject>>(Bounded(gridWidth, LongestSide))});
    const bool small = GameController::isBoard8x8;
    MoveGuide_Board_1->SetActive(false);
    MoveGuide_Board_2->SetActive(false);
    MoveGuide = small ? MoveGuide_Board_1 : MoveGuide_Board_2;
    warningArea = small ? warningArea8x10 : warningArea10x12;
    ResetSelection();
    ResetScore();
}

// ---- the grid ------------------------------------------------------------------------------------------------------------------

void PlayingController::UpdateAllGridInGame(float wait) { STimer::Schedule(this, wait, {this, &PlayingController::RebuildGrid}); }

void PlayingController::CLearAllGrid() {
    for (auto& row : gridInGame)
        for (auto& cell : row.gridList) cell = nullptr;
}

void PlayingController::RebuildGrid() {
    CLearAllGrid();
    for (auto& block : BlockController::Instance->GetBlockInBoard()) block->UpdateBoxGrid();
}

List<Ref<BlockObj>> PlayingController::GetListObjPositionY(int y) const {
    List<Ref<BlockObj>> blocks;
    for (auto& cell : gridInGame[y].gridList)
        if (auto block = BlockOf(cell); block && !blocks.Contains(block)) blocks.Add(block);
    return blocks;
}

void PlayingController::RemoveBlockInBoard(int x, Ref<BlockObj> block) {
    if (x < 0 || x >= BlocksInGame.count()) return;
    BlocksInGame[x].blocks.Remove(block);
    if (!BlocksInGame[x].blocks.empty()) return;
    BlocksInGame.RemoveAt(x);
    Number();
}

void PlayingController::Number() {
    for (int i = 0; i < BlocksInGame.count(); ++i)
        for (auto& block : BlocksInGame[i].blocks)
            if (block) block->X_InBoard = i;
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

Vector2 PlayingController::WorldPoint(Vector2 finger) const { return GameCamera->ScreenToWorldPoint(Vector3(finger.x, finger.y, 10)); }

void PlayingController::OnTouchStart(Vector2 finger, Ref<SceneObject> touched) {
    if (currentGameState != GameState::PLAY || IsPointerOverUI()) return;  // a dialog of the host may lie over the board
    auto block = BlockOf(touched);
    if (!block || block->Destroy || block->transform->position().y < 0) return;
    const Vector3 place = block->transform->position();
    FirstSelectPoint = WorldPoint(finger);
    FirstBlockPoint = originPositionBlock = place;
    blockDrag = true;
    selectedBlock = block->object;

    if (shadowBlock) Destroy(shadowBlock);
    shadowBlock = Instantiate(selectedBlock, place, block->transform->rotation(), block->transform->parent());
    shadowBlock->GetComponent<BlockObj>()->ActiveOutLineTutorial(false);
    shadowBlock->transform->Find("BlockImage_Cube")->object->SetActive(false);

    auto guide = MoveGuide->transform, bar = guide->child(0);
    guide->position({place.x, guide->position().y, 0});
    bar->localScale({float(block->blockType), bar->localScale().y, bar->localScale().z});
    bar->localPosition({(block->blockType - 1) * 0.5f, bar->localPosition().y, bar->localPosition().z});
    MoveGuide->SetActive(true);

    blockMovePointMax = block->PointCanMoveInLine(true);
    blockMovePointMin = block->PointCanMoveInLine(false);
    OnDrag(finger, touched);
}

void PlayingController::OnDrag(Vector2 finger, Ref<SceneObject>) {
    if (currentGameState != GameState::PLAY || !blockDrag || !selectedBlock) return;
    auto block = selectedBlock->transform, guide = MoveGuide->transform;
    const float x =
        Clamp(FirstBlockPoint.x + WorldPoint(finger).x - FirstSelectPoint.x, float(blockMovePointMin), float(blockMovePointMax));
    const float y = block->position().y, z = BlockController::Instance->blockContainer->transform->position().z;
    selectedPositionBlock = {x, float(RoundToInt(y)), z};
    block->position({x, y, z});
    guide->position({x, guide->position().y, z});
}

void PlayingController::OnTouchEnd(Vector2, Ref<SceneObject>) {
    if (currentGameState != GameState::PLAY) return;
    blockDrag = false;
    MoveGuide->SetActive(false);
    if (!selectedBlock) return;
    Destroy(std::exchange(shadowBlock, nullptr));
    Vector3 place(float(RoundToInt(selectedPositionBlock.x)), float(RoundToInt(selectedPositionBlock.y)), selectedPositionBlock.z);
    if (BlockController::Instance->tutorial && !TutorialManager::Instance->Teaches(selectedBlock, int(place.x)))
        place = originPositionBlock;
    selectedBlock->transform->position(place);
    RebuildGrid();  // at once: after a slow frame the next one, in which blocks fall, may follow within a millisecond
    BoosterController::Instance->SetBoosterType(BoosterType::NONE);
    if (Vector2(place) == FirstBlockPoint) SoundController::Instance->BlockMiss();
    else {
        SoundController::Instance->BlockPlace();
        SetBlockState(BlockState::FALL);
        ResetManualUpdate();
        finishStateInBoard = false;
        SetStateGame(GameState::WATING);
    }
    ResetSelection();
}

// So that no block stays between two columns.
void PlayingController::PutBack() {
    if (!selectedBlock) return;
    selectedPositionBlock = originPositionBlock;
    OnTouchEnd({}, nullptr);
}

void PlayingController::ResetSelection() {
    selectedBlock = nullptr;
    FirstSelectPoint = FirstBlockPoint = Vector2::zero;
    blockMovePointMin = 0;
    blockMovePointMax = gridWidth;
}

// ---- the beginning of a game ---------------------------------------------------------------------------------------------------

void PlayingController::ClearAllDataBeginGame(bool newGame, bool resetScore) {
    BlockController::Instance->Reset();
    BoosterController::Instance->Restart();
    tutorialStep2 = prevUpdateBlockState = pauseGame = false;
    currentGameState = GameState::NONE;
    _blockState = BlockState::NONE;
    ResetSelection();
    warningArea8x10->SetActive(false);
    warningArea10x12->SetActive(false);
    if (resetScore) ResetScore();
    if (shadowBlock) Destroy(std::exchange(shadowBlock, nullptr));
    for (auto& row : BlocksInGame)
        for (auto& block : row.blocks)
            if (block) Destroy(block->object);
    BlocksInGame.clear();
    CLearAllGrid();
    if (!newGame) return;
    BlockController::Instance->BeginTutorial();
    StartRoutine(OpeningRows());
}

Routine PlayingController::OpeningRows() {
    for (int i = 0; i < 3; ++i) {
        co_await Seconds(0.3f);
        MoveNextLine(false);
    }
    UpdateAllGridInGame(0.4f);
    co_await Seconds(0.4f);
    finishStateInBoard = true;
    if (BlockController::Instance->tutorial) TutorialManager::Instance->ActiveHandMove(0.1f);
    else TutorialManager::Instance->VisibleButton(true);
    ResetManualUpdate();
    SetBlockState(BlockState::FALL);
}

Routine PlayingController::CreateBlockTutorialStep2() {
    for (int i = 0; i < 2; ++i) {
        co_await Seconds(0.3f);
        MoveNextLine(false);
    }
    comboBlockLine = 1;
    UpdateAllGridInGame(0.4f);
    co_await Seconds(0.4f);
    TutorialManager::Instance->ActiveHandMove(0.02f);
    finishStateInBoard = true;
    SetBlockState(BlockState::FALL);
}

// ---- settling ------------------------------------------------------------------------------------------------------------------

void PlayingController::SetBlockState(BlockState state) {
    if (!prevUpdateBlockState) _blockState = state;
}

void PlayingController::ResetManualUpdate() {
    StopRoutine(settling_);
    settling_ = StartRoutine(ManualUpdate());
}

// A step changes _blockState by SetBlockState, so that a restart that has been asked for meanwhile holds.
Routine PlayingController::ManualUpdate() {
    while (!pauseGame) {
        co_await EndOfFrame();
        switch (_blockState) {
        case BlockState::MOVE_NEXT_LINE:
            co_await Seconds(0.04f);
            MoveNextLine(true);
            SetBlockState(BlockState::NONE);
            co_await Seconds(MoveTime);
            SetBlockState(BlockState::FALL);
            finishStateInBoard = true;
            break;
        case BlockState::FALL:
            co_await EndOfFrame();
            BlockFall();
            SetBlockState(BlockState::NONE);
            if (blockFallInBoard) {
                co_await Seconds(MoveTime);
                SetBlockState(BlockState::DELETE_LINE);
            } else if (!finishStateInBoard) {
                SetBlockState(BlockState::MOVE_NEXT_LINE);
            } else if (HasObjLimitHeight(1)) {
                VisibleWarningArea(false);
                SetBlockState(BlockState::GAME_OVER);
                SetStateGame(GameState::WATING);
            } else if (std::exchange(tutorialStep2, false)) {
                SetBlockState(BlockState::TUTORIAL);
            } else if (int rows = GetLineWhenBoardEmpty()) {
                for (; rows > 0; --rows) {
                    co_await Seconds(0.3f);
                    SetBlockState(BlockState::MOVE_NEXT_LINE);
                }
            } else if (!prevUpdateBlockState) {
                VisibleWarningArea(HasObjLimitHeight(2));
                SetStateGame(GameState::PLAY);
                co_return;
            }
            break;
        case BlockState::DELETE_LINE:
            DeleteLine();
            SetBlockState(BlockState::NONE);
            co_await Seconds(destroyLineInBoard ? waitTimeNextLine : 0.04f);
            SetBlockState(BlockState::FALL);
            break;
        case BlockState::RESTART_GAME:
            StartRoutine(DeleteAllBlock(0.1f, 0, true));
            co_await Seconds(2);
            ClearAllDataBeginGame(true, true);
            break;
        case BlockState::SECOND_CHANCE:
            StartRoutine(DeleteAllBlock(0.1f, gridWidth / 2, true));
            SetBlockState(BlockState::NONE);
            co_await Seconds(0.8f);
            UpdateAllGridInGame(0.02f);
            co_await Seconds(0.2f);
            SetStateGame(GameState::PLAY);
            TutorialManager::Instance->VisibleButton(true);
            break;
        case BlockState::GAME_OVER:
            SetBlockState(BlockState::NONE);
            GameController::Instance->GameOver();
            break;
        case BlockState::TUTORIAL:
            SetBlockState(BlockState::NONE);
            StartRoutine(CreateBlockTutorialStep2());
            break;
        default: break;
        }
    }
}

void PlayingController::MoveNextLine(bool updateGrid) {
    if (currentGameState == GameState::OTHER_SCREEN) return;
    BlocksInGame.Add({BlockController::Instance->CreateLine(0)});
    Number();
    for (auto& row : BlocksInGame)
        for (auto& block : row.blocks) {
            if (!block || block->Destroy) continue;
            auto t = block->transform;
            Vector3 goal = t->position() + Vector3::up;
            if (goal.y >= -0.5f && goal.y < 0) {  // the waiting row enters the board
                t->position({goal.x, -1, BlockController::Instance->blockContainer->transform->position().z});
                goal.y = 0;
            }
            block->currentY = int(goal.y);
            Tweens::MoveTo(t, goal, MoveTime);
        }
    if (updateGrid) UpdateAllGridInGame(MoveTime);
}

// From the bottom up, so that one pass brings everything down.
void PlayingController::BlockFall() {
    blockFallInBoard = false;
    for (int y = 1; y < gridHeight; ++y)
        for (auto& block : GetListObjPositionY(y)) {
            const int x = block->GetIntPositionX(), startY = block->GetIntPositionY();
            int endY = startY;
            while (endY > 0 && block->CanPlaceBlock(float(x), float(endY - 1), 0)) --endY;
            if (endY == startY) continue;
            blockFallInBoard = true;
            block->currentY = endY;
            if (block->Destroy) continue;
            block->UpdateBoxObjBoard(x, startY, endY);
            const Vector3 place = block->transform->position();
            Tweens::MoveTo(block->transform, {place.x, float(endY), place.z}, MoveTime).SetEase(anicurve);
        }
}

int PlayingController::GetLineWhenBoardEmpty() const {
    for (int y = 2; y < gridHeight; ++y)
        if (!GetListObjPositionY(y).empty()) return 0;
    return GetListObjPositionY(0).empty() ? 2 : GetListObjPositionY(1).empty() ? 1 : 0;
}

// ---- clearing and scores -------------------------------------------------------------------------------------------------------

List<Ref<BlockObj>> PlayingController::BlocksToDelete(bool& rainbow) {
    auto boosters = BoosterController::Instance;
    auto useOn = [&](const List<Ref<BlockObj>>& targets) {
        for (auto& block : targets) block->boosterType = boosters->boosterType;
        boosters->CompleteUsedBooster(int(boosters->boosterType));
        return targets;
    };
    if (boosters->boosterType == BoosterType::ONE_ROW_DESTROY)
        if (const int row = boosters->RowPosition(); row >= 0) {
            boosters->EffectOneRowDestroy({-5, float(row), 0});
            return useOn(BlockController::Instance->GetListObjPositionY(row));
        }
    if (boosters->boosterType == BoosterType::ONE_BLOCK_DESTROY)
        if (auto target = BlockOf(boosters->destroyObj)) {
            boosters->EffectOneBlockDestroy(target->transform->position());
            return useOn({target});
        }

    List<Ref<BlockObj>> blocks;
    auto add = [&](const Ref<BlockObj>& block) {
        if (!blocks.Contains(block)) blocks.Add(block);
    };
    for (int y = 0; y < gridHeight; ++y) {
        if (std::ranges::any_of(gridInGame[y].gridList, [](auto& cell) { return !cell; })) continue;
        for (auto& block : GetListObjPositionY(y)) {
            if (blocks.Contains(block)) continue;
            if (block->BlockSpecial) {
                rainbow = true;
                std::ranges::for_each(block->GetBlockAround(), add);
            } else add(block);
        }
        if (++comboBlockLine >= 2) ComboTextEffect::Instance->ShowCombo(true, comboBlockLine - 1);
    }
    return blocks;
}

void PlayingController::DeleteLine() {
    bool rainbow = false;
    const auto blocks = BlocksToDelete(rainbow);
    BoosterController::Instance->SetBoosterType(BoosterType::NONE);
    waitTimeNextLine = 0;
    destroyLineInBoard = !blocks.empty();
    for (auto& block : blocks) {
        waitTimeNextLine = std::max(waitTimeNextLine, block->WaitTimeNextLine());
        if (block->hasBlockChain) block->UnlockChain();
        else {
            block->SetGray(false);
            block->ClearBoxBlock();
            block->DestroyBlock(true, rainbow);
        }
        SoundController::Instance->BlockBroken();
        score += 2 * block->blockType * (block->colorID == DoubleColor ? 2 : 1) * std::max(comboBlockLine, 1);
    }
    if (destroyLineInBoard && BlockController::Instance->tutorial) BlockController::Instance->NextTutorialStep();
}

void PlayingController::SetStateGame(GameState state) {
    currentGameState = state;
    if (state == GameState::WATING) score = 0;
    if (state != GameState::PLAY) return;
    if (comboBlockLine > 0 && score > 0) {
        ComboTextEffect::Instance->ShowScore(score);
        UpdateScore(score);
    }
    comboBlockLine = 0;
}

void PlayingController::UpdateScore(int points) {
    currentScore += points;
    highScore = std::max(highScore, currentScore);
    const bool small = GameController::isBoard8x8;
    (small ? DataInGame::BestScore8x8 : DataInGame::BestScore10x10) = highScore;
    Preferences::SetInt(small ? "BestScore8x8" : "BestScore10x10", highScore);
    ShowScores();
    if (currentScore >= GameSetting::Level()->WinPoint()) GameController::Instance->GameWin();
}

void PlayingController::ResetScore() {
    currentScore = comboBlockLine = 0;
    highScore = GameController::isBoard8x8 ? DataInGame::BestScore8x8 : DataInGame::BestScore10x10;
    ShowScores();
}

void PlayingController::ShowScores() {
    const int goal = GameSetting::Level()->WinPoint();
    DataInGame::CurrentScore = currentScore;
    bestScoreText->text(std::to_string(goal));
    currentScoreText->text(std::to_string(currentScore));
    process->fillAmount(goal > 0 ? float(currentScore) / float(goal) : 1);
}

// ---- pause, restart and end ----------------------------------------------------------------------------------------------------

void PlayingController::PauseGame(bool visible) {
    if (visible) PutBack();
    pauseGame = visible;
    Time::timeScale(1);
    SetStateGame(visible ? GameState::WATING : GameState::PLAY);
}

void PlayingController::GameOver() {
    StartRoutine(DeleteAllBlock(0.02f, 0, true));
    Timers::After(2, {GameController::Instance, &GameController::ShowGameOverPopUp});
}

// Whatever is under way ends: a drag, rows that rise, the settling.
void PlayingController::Leave() {
    PutBack();
    StopAllRoutines();
    TutorialManager::Instance->Reset();
    currentGameState = GameState::OTHER_SCREEN;
}

void PlayingController::RestartGame() {
    Leave();
    pauseGame = false;
    ResetManualUpdate();
    SetBlockState(BlockState::RESTART_GAME);
    prevUpdateBlockState = true;
}

void PlayingController::GoToMainMenu() {
    Leave();
    STimer::Schedule(this, 0.15f, [self = Ref(this)] {
        self->SetBlockState(BlockState::NONE);
        self->StartRoutine(self->DeleteAllBlock(0.02f, 0, false));
        self->ClearAllDataBeginGame(false, true);
    });
}

Routine PlayingController::DeleteAllBlock(float waitTime, int limit, bool useEffect) {
    TutorialManager::Instance->VisibleButton(false);
    for (int y = Bounded(gridHeight, LongestSide) - 1; y >= std::max(limit, 0); --y) {
        const auto blocks = BlockController::Instance->GetListObjPositionY(y);
        for (auto& block : blocks) {
            if (useEffect) {
                block->SetGray(true);
                block->DestroyBlock(false, false);
            } else {
                BlockController::Instance->RemoveBlockInBoard(block);
                Destroy(block->object);
            }
        }
        if (!blocks.empty() && useEffect) co_await Seconds(waitTime);
    }
    SoundController::Instance->BlockBroken();
}

}
