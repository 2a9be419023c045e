/*
 * Runs one level from its opening to its end. StartGame measures the sea, loads the level, puts in
 * the player and starts three routines that fill the lanes one fish at a time. Each fixed step
 * moves the camera and looks for who is in reach of whom, but it only begins a bite; the animation
 * callbacks carry the bite through to growth, victory or defeat. _isGame holds it all together:
 * once it is false, the steps, the lane routines, the callbacks and the steering do nothing more.
 * _mainFish can be replaced in the middle of a meal, so it has to be read again after Swallow.
 */
#include "minigames/games/action/pembrovi/LevelEnter.h"
#include "engine/math/usable.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/pembrovi/GameJoystickManager.h"
#include "minigames/games/action/pembrovi/SoundManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::FishPosition) { FIELDS(vx, vy) }
DESCRIBE(DezoroRevo::Pembrovi::FishSceneBgView, Component) { METHODS(InitBg) }
DESCRIBE(DezoroRevo::Pembrovi::LevelEnter, Component) {
    FIELDS(itemList, gameSceneTrf, gameTextTrf, leftColider, rightColider, upColider, downColider, waterEffect, sceneBgView, fishCamera,
           fishCanvas)
    STATE(_waterEffect, _btnText, _levelTxt, _levelID, _btnNames, _fishScene, _isGame, _isStart, _delayTime, _cameraPosition, _movePosition,
          _left, _right, _up, _down, _maxLeft, _maxRigh, _maxHeight, _maxMoveLeft, _maxMoveRigh, _maxMoveUp, _maxMoveDown, upFishPositions,
          middleFishPositions, downFishPositions, _scall, _changeEffectObj, _changeParticle, _mainFish, _enemyArmature, _eatArmature)
    METHODS(Init, Reset, CloseCanvas, ClearAll, OnClickBtn, OnClickReset, OnClickRetrun, StartGame, CreateFishPosition, CreateFish,
            ResurgenceFish, GetSqrt, OnOnGameJoystickStart, OnDragAction, OnGameJoystickUp, OnAnimationComplete, OnEnemyAnimationComplete,
            UpdateFishEntity)
    METHOD(CreateUpFish, [](Ref<Self> self) { self->StartRoutine(self->CreateUpFish()); })
    METHOD(CreateMiddleFish, [](Ref<Self> self) { self->StartRoutine(self->CreateMiddleFish()); })
    METHOD(CreateDownFish, [](Ref<Self> self) { self->StartRoutine(self->CreateDownFish()); })
    METHOD(Win, [](Ref<Self> self) { self->StartRoutine(self->Win()); })
    METHOD(Fail, [](Ref<Self> self) { self->StartRoutine(self->Fail()); })
}

namespace DezoroRevo::Pembrovi {

using Manager::EventManager;

static FishControll& Sea() { return *FishControll::Instance(); }

void FishSceneBgView::InitBg(SharedRef<CsvFishScene> scene) {
    // With no picture for the level, the sprite that is there stays.
    if (auto picture = FishSourceManager::Instance()->GetBgSprite(scene->bgImage)) GetComponent<SpriteRenderer>()->sprite = picture;
}

// ---- from opening to closing -----------------------------------------------------------------------------------------------------

void LevelEnter::Init(int levelId, const kits::ActionTable& btnNames) {
    _levelID = levelId;
    _btnNames = btnNames;
    object->SetActive(true);
    StartGame();
}

void LevelEnter::Start() {
    auto screen = transform->Find("Canvas");
    // A camera or canvas set beforehand wins; the child objects are only looked up where one is
    // lacking.
    if (!fishCamera) {
        auto own = transform->Find("Camera");
        fishCamera = own ? own->GetComponent<Camera>() : Camera::main();
    }
    if (!fishCanvas && screen) fishCanvas = screen->GetComponent<Canvas>();
    if (!fishCamera || !fishCanvas) return;
    fishCanvas->renderMode(RenderMode::Camera);
    fishCanvas->worldCamera(fishCamera);
    fishCanvas->sortingOrder = 5;
    if (auto scaler = screen ? screen->GetComponent<CanvasScaler>() : nullptr) {
        scaler->scaleMode(CanvasScaler::ScaleMode::ScaleWithScreen);
        scaler->referenceResolution({1080, 1920});
    }
}

void LevelEnter::StartGame() {
    transform->Find("Canvas")->object->SetActive(true);
    // Must come before the new sea: it takes this object's callback off the last round's enemy,
    // which would otherwise go on calling in.
    ReleaseEnemy();
    _eatArmature = nullptr;
    _isGame = true;
    // The last round's end may still be waiting to clear the sea. Its own check of _isGame is not
    // enough: if the new round were over too before that wait ran out, the old routine would wake
    // first and clear the new sea too early.
    if (_closeGameRoutine) StopRoutine(std::exchange(_closeGameRoutine, nullptr));
    CreateFishPosition();
    // Has to happen before _fishScene changes, because the old level's row holds the name of the
    // sound to stop.
    if (_fishScene) SoundManager::Instance()->StopSound(_fishScene->bgSound);
    // The level's id must be in the table, as the row is used unchecked from here on.
    _fishScene = DataManager::Instance()->GetFishSceneById(std::to_string(_levelID));
    // Comes before ShowBar, which shows the target, and before CreateFish, whose routines take
    // their fish from this scene.
    Sea().CreateFishScene(_fishScene);
    SoundManager::Instance()->PlayBackgroundMusic(_fishScene->bgSound);
    FishGameTextManager::Instance()->Init(gameTextTrf);
    sceneBgView->InitBg(_fishScene);
    gameSceneTrf->rotation({});
    ShowBar();
    CreateFish();
}

void LevelEnter::ShowBar() {
    _levelTxt = itemList->Get<Text>("levelName");
    _levelTxt->text(Sea().GetTargetData());
    auto button = itemList->Get<Button>("BtnItem");
    _btnText = button->transform->child(0)->GetComponent<Text>();
    ShowPaused(false);
    // StartGame runs again for every round, and without this one click would count once for each
    // round played.
    button->onClick.RemoveAll();
    button->onClick.Add({this, &LevelEnter::OnClickBtn});
}

void LevelEnter::ShowPaused(bool paused) { _btnText->text(paused ? "继续" : "暂停"); }
void LevelEnter::OnClickBtn() {
    // The label itself is the state: while it offers the pause, the game is running. The two words
    // must therefore match those in ShowPaused exactly.
    const bool pauses = _btnText->text() == "暂停";
    ShowPaused(pauses);
    kits::RunAction(_btnNames, pauses ? "Pause" : "Resume");
}

void LevelEnter::OnClickRetrun() {
    EndPlay();
    Sea().ClearFishArmature();
    if (fishCamera) fishCamera->transform->position(_cameraPosition);
    kits::RunAction(_btnNames, "Close");
}

void LevelEnter::CloseCanvas() { transform->Find("Canvas")->object->SetActive(false); }

// Stops the play but leaves the fish where they are, so that the end can still be watched. Whoever
// calls this clears the sea, at once or later.
void LevelEnter::EndPlay() {
    _isGame = false;
    Sea().StopAllFish();
    if (_fishScene) SoundManager::Instance()->StopSound(_fishScene->bgSound);
}

void LevelEnter::ClearAll() {
    EndPlay();
    if (fishCamera) fishCamera->transform->position(_cameraPosition);
    Sea().ClearAll();
    FishGameTextManager::Instance()->Clear();
    Listen(false);
}

void LevelEnter::OnDestroy() {
    // The joystick and the event bus may outlive this object, so what points back here is taken
    // off.
    if (auto joystick = GameJoystickManager::Instance()) joystick->DragAction = {};
    Listen(false);
    if (_mainFish) _mainFish->OnAnimationComplete = {};
}

void LevelEnter::Listen(bool on) {
    // Nothing was registered before the sea was framed, so there is nothing to take off then
    // either.
    auto bus = _isStart ? EventManager::Instance() : nullptr;
    if (!bus) return;  // the engine stops
    // Built anew at each call, from the same object and methods, so that what is removed matches
    // what was added.
    const EventManager::Handler up(this, &LevelEnter::OnGameJoystickUp), start(this, &LevelEnter::OnOnGameJoystickStart);
    const auto change = on ? &EventManager::AddListener : &EventManager::RemoveListener;
    (*bus.*change)(GameEventNameConst::OnGameJoystickUp, up);
    (*bus.*change)(GameEventNameConst::OnGameJoystickStart, start);
}

// ---- the sea ---------------------------------------------------------------------------------------------------------------------

void LevelEnter::CreateFishPosition() {
    // Only once, since framing adds two more copies of the water and registers the listeners.
    if (!_isStart) FrameSea();
    if (!fishCamera) return;
    // Three pieces of water side by side. With _left at -3 and _right at 3 they stand at -5, -1
    // and 3.
    for (int i = 0; i < _waterEffect.count(); ++i)
        _waterEffect[i]->transform->position({2 * _left + 1 + float(i) * 2 * (_right - _left) / 3, 0, 0});
    FillGrid();
}

void LevelEnter::FrameSea() {
    // Set before Listen, which does nothing as long as this is false.
    _isStart = true;
    transform->rotation({});
    Listen(true);
    _cameraPosition = {};
    if (!fishCamera) return;
    auto eye = fishCamera->transform;
    _cameraPosition.z = eye->position().z;
    // The camera is centred before the corner is measured; only then are the left and lower edges
    // the mirror images of the right and upper ones.
    eye->position(_cameraPosition);

    // The upper right corner of the view at the depth of the plane z = 0, where the fish swim.
    const Vector3 corner = fishCamera->ViewportToWorldPoint({1, 1, std::fabs(_cameraPosition.z)});
    _right = corner.x;
    _left = -_right;
    _up = corner.y;
    _down = -_up;
    // The lowest height of the camera, in spite of its name: with _up at 5 it is -10 * 0.2 = -2.
    _maxHeight = (_down - _up) * 0.2f;
    _maxLeft = _left * 1.2f;
    _maxRigh = _right * 1.2f;
    // The camera goes 1.2 half-widths to the side and sees one more, so the player stops just at
    // the edge of the view. With _right at 3, the camera ends at 3.6 and the player at 6.6.
    _maxMoveLeft = _left * 2.2f;
    _maxMoveRigh = _right * 2.2f;
    _maxMoveUp = _up - 1;
    // One unit inside the lowest view: with _up at 5 that is -2 - 5 + 1 = -6.
    _maxMoveDown = _maxHeight + _down + 1;

    // The left wall lends its height to the right one and its depth to all the others.
    const Vector3 wall = leftColider->transform->position();
    leftColider->transform->position({_maxMoveLeft - 1, wall.y, wall.z});
    rightColider->transform->position({_maxMoveRigh + 1, wall.y, wall.z});
    upColider->transform->position({0, _up * 1.3f, wall.z});
    downColider->transform->position({0, _down * 1.8f, wall.z});

    // The original is added after the loop, so it is the last of the three.
    for (int copies = 0; copies < 2; ++copies) _waterEffect.Add(Instantiate(waterEffect, waterEffect->transform->parent()));
    _waterEffect.Add(waterEffect);
}

// The places where fish may begin, sorted by lanes; near the player there is none.
void LevelEnter::FillGrid() {
    constexpr float RowHeight = 1, ColumnWidth = 1.3f, PlayersHalf = 2.2f;
    auto steps = [](float from, float to, float step) {
        // Bounds that are out of range give no steps at all, and so an empty grid instead of a
        // huge one.
        return Within(1000, from) && Within(1000, to) ? std::ceil((to - from) / step) : 0;
    };
    upFishPositions.clear();
    middleFishPositions.clear();
    downFishPositions.clear();
    const float low = 1.3f * _down, leftmost = 3 * _left;
    int shallow = 0, deep = 0;  // between two lanes the places go to both in turn
    for (int row = 0; float(row) < steps(low, _up - 0.5f, RowHeight); ++row)
        for (int column = 0; float(column) < steps(leftmost, 3 * _right, ColumnWidth); ++column) {
            const float x = leftmost + float(column) * ColumnWidth, y = low + float(row) * RowHeight;
            // The player starts at the origin, so a square reaching 2.2 to each side of it stays
            // free.
            if (std::fabs(x) < PlayersHalf && std::fabs(y) < PlayersHalf) continue;
            // The order of the tests matters, as each relies on those before it having failed.
            // With _up at 5, low is -6.5: rows at -3.5 and below go to the lower lane, -2.5 is
            // shared by lower and middle, -1.5 and -0.5 are middle, 0.5 is shared by middle and
            // upper, and 2.5 is upper. A place at exactly 0 goes to none.
            if (y > 0.3f * _up) upFishPositions.Add({x, y});
            else if (y < 0.5f * low) downFishPositions.Add({x, y});
            else if (y < 0.3f * low) (deep++ % 2 ? middleFishPositions : downFishPositions).Add({x, y});
            else if (y > 0) (shallow++ % 2 ? middleFishPositions : upFishPositions).Add({x, y});
            else if (y > 0.3f * low && y < 0) middleFishPositions.Add({x, y});
        }
}

// ---- fish ------------------------------------------------------------------------------------------------------------------------

void LevelEnter::CreateFish() {
    // The level's value must reach at least the lowest form, because the result is used unchecked.
    auto form = DataManager::Instance()->GetFishByGrade(_fishScene->initValue);
    auto entity = std::make_shared<FishEntity>();
    entity->InitFromCsv(form);
    entity->isMain = true;
    // Counting starts from the form's own value and not from the level's: a level that asks for 12
    // and gets the form from 10 starts at 10.
    entity->currentValue = form->initValue;

    // One effect object serves all rounds; only its scale has to be set back.
    if (_changeEffectObj) _changeEffectObj->transform->localScale(Vector3::one);
    else if (auto effect = FishSourceManager::Instance()->GetFishEffect()) {
        _changeEffectObj = Instantiate(effect, transform);
        _changeParticle = _changeEffectObj->transform->Find("effect")->GetComponent<ParticleSystem>();
    }

    Ref<FishGradeView> label;
    // A player left from the last round passes its label on, which may have been hidden. If it was
    // eaten, _mainFish is already null and the text manager gives a label. The callback is cleared
    // before the old fish is handed back, so that it can't call in here any more.
    if (auto before = std::exchange(_mainFish, nullptr)) {
        label = before->fishGard;
        if (label) label->object->SetActive(true);
        before->OnAnimationComplete = {};
        Sea().ReturnMainFishArmature(before);
    } else label = FishGameTextManager::Instance()->GetFishGradeView();

    _mainFish = Sea().GetMainFishArmature(entity->name, gameSceneTrf);
    _mainFish->BindingFishGradView(label);
    _mainFish->OnAnimationComplete = {this, &LevelEnter::OnAnimationComplete};
    _mainFish->Play(AnimationNameConst::stand, 0);
    _mainFish->initWizardActor(entity, {});
    Sea().mainFishEntity = entity;
    if (_changeEffectObj) _mainFish->SetChangeEffect(_changeEffectObj);
    StartRoutine(CreateUpFish());
    StartRoutine(CreateMiddleFish());
    StartRoutine(CreateDownFish());
}

Routine LevelEnter::CreateUpFish() { return FillLane(&FishControll::GetUpFishEntity, &LevelEnter::upFishPositions); }
Routine LevelEnter::CreateMiddleFish() { return FillLane(&FishControll::GetMiddleFishEntity, &LevelEnter::middleFishPositions); }
Routine LevelEnter::CreateDownFish() { return FillLane(&FishControll::GetDownFishEntity, &LevelEnter::downFishPositions); }

Routine LevelEnter::FillLane(SharedRef<FishEntity> (FishControll::*next)(), List<FishPosition> LevelEnter::*places) {
    co_await Seconds(0);
    // _isGame is checked again after every wait, so a lane stops filling soon after the round
    // ends.
    for (auto entity = (Sea().*next)(); entity && _isGame; entity = (Sea().*next)()) {
        auto& free = this->*places;
        // A lane with more fish than places ends here; the rest of them don't come.
        if (free.empty()) co_return;
        // Taking the place out of the list keeps two fish of a lane from starting at the same
        // spot.
        const auto place = free.Take(Random::Range(0, free.count()));
        // Kept in the record because ResurgenceFish needs to know the side the fish came from.
        entity->createPosition = {place.vx, place.vy};
        if (place.vx > 0) entity->speed = -entity->speed;  // towards the middle
        PlaceFish(entity, entity->createPosition);
        co_await Seconds(_delayTime);
    }
}

void LevelEnter::PlaceFish(SharedRef<FishEntity> entity, Vector3 place) {
    auto fish = Sea().GetFishArmature(entity->name, gameSceneTrf);
    if (!fish) throw Error("no fish has the template " + entity->name);
    fish->initWizardActor(entity, place);
}

void LevelEnter::ResurgenceFish(SharedRef<FishEntity> entity) {
    if (!_isGame) return;
    // The copy keeps the sign of the speed, and so still swims inwards from the same side. With a
    // lifeTime of 2 the copies carry 1 and then 0, and Swallow brings back nothing at 0, so the
    // fish returns twice.
    auto copy = entity->copyEntity();
    --copy->lifeTime;
    // Lowest and highest place for each lane. With _up at 5 these are 0 to 4, -2 to 2 and -5 to 0;
    // a fish with another lane number keeps its first height.
    const float heights[][2] = {{0, _up - 1}, {0.4f * _down, 0.4f * _up}, {_down, 0}};
    Vector3 place = entity->createPosition;
    if (const int lane = entity->fishStorey; lane >= 1 && lane <= 3) place.y = Random::Range(heights[lane - 1][0], heights[lane - 1][1]);
    // With _right at 3 this is 10.5, while the view ends at 6.6 even with the camera all the way
    // to the side.
    place.x = place.x > 0 ? 2.5f * _right + 3 : 2.5f * _left - 3;  // out of sight, where it first came from
    PlaceFish(copy, place);
}

// ---- each step -------------------------------------------------------------------------------------------------------------------

void LevelEnter::FixedUpdate() {
    if (!_mainFish || !_isGame) return;
    FollowPlayer();
    Interact();
}

void LevelEnter::FollowPlayer() {
    constexpr float BackForEachPercent = 0.01f;  // that the player is bigger
    _movePosition = _mainFish->transform->position() + _cameraPosition;
    _movePosition.x = Clamp(_movePosition.x, _maxLeft, _maxRigh);
    _movePosition.y = Clamp(_movePosition.y, _maxHeight, 0.f);
    // A bigger player is seen from further off: at a scale of 150 per cent, a camera that starts
    // at z -10 stands at -10.5.
    _movePosition.z = _cameraPosition.z - float(_mainFish->fishEntity->scall - 100) * BackForEachPercent;
    if (fishCamera) fishCamera->transform->position(_movePosition);
}

bool LevelEnter::IsIn(const Ref<FishArmature>& fish, Vector2 box) const {
    // The box counts from the centre to each side, so a width of 2 covers 4 units in all. A gap of
    // exactly the box's size is outside.
    const Vector3 gap = fish->transform->position() - _mainFish->transform->position();
    return std::fabs(gap.x) < box.x && std::fabs(gap.y) < box.y;
}

void LevelEnter::Interact() {
    // A bigger fish that is biting comes before all else: until it lets go, no new bite begins on
    // either side.
    if (_enemyArmature) {
        if (!IsIn(_enemyArmature, _enemyArmature->size)) ReleaseEnemy();
        return;
    }
    const int value = _mainFish->fishEntity->currentValue;
    const auto& swimming = Sea().fishArmatures();
    if (_eatArmature) {  // another one in reach hurries the meal
        // The find is only remembered here and acted on after the loop, because Swallow hands a
        // fish back and may place another, which must not happen while the list is walked.
        Ref<FishArmature> next;
        for (auto& fish : swimming)
            if (fish != _eatArmature && fish->fishEntity->initValue <= value && IsIn(fish, _mainFish->size)) next = fish;
        if (!next) return;
        auto eaten = _eatArmature->fishEntity;
        _mainFish->AddFishGrad(eaten);
        Swallow();
        // Swallow may have put a new form in place of the player, and it is this new one that
        // bites.
        BiteInto(next);
        return;
    }
    for (auto& fish : swimming) {
        // Only a fish of greater value is an enemy; one of equal value is prey. To a player of 10,
        // a fish of 10 is food and one of 11 is a danger.
        if (fish->fishEntity->initValue > value) {
            // The enemy's own size decides its reach, while the player's size decides what the
            // player can bite. The loop goes on after an enemy is found, so the remaining fish
            // still get their chance to flee or be bitten.
            if (_enemyArmature || !IsIn(fish, fish->size)) continue;
            _enemyArmature = fish;
            fish->armatureComponent->onComplete.Add({this, &LevelEnter::OnEnemyAnimationComplete});
            fish->Play(AnimationNameConst::attack1, 1);
            continue;
        }
        const float x = fish->transform->position().x;
        // The two sizes together reach further than the bite does, so a timid fish turns away
        // before it can be caught.
        if (fish->fishEntity->isAuto && x > 2 * _left && x < 2 * _right && IsIn(fish, _mainFish->size + fish->size))
            fish->ChangeRoation(_mainFish);
        if (_eatArmature || !IsIn(fish, _mainFish->size)) continue;
        BiteInto(fish);
        fish->armatureComponent->sortingOrder = 2;
    }
}

// ---- eating ----------------------------------------------------------------------------------------------------------------------

void LevelEnter::BiteInto(Ref<FishArmature> prey) {
    _eatArmature = prey;
    _mainFish->SetEatRoation(prey);
    // The rest of the meal hangs on the end of this animation, in OnAnimationComplete.
    _mainFish->Play(AnimationNameConst::attack1, 1);
}

// The prey is gone, and counted; the player grows.
void LevelEnter::Swallow() {
    // Cleared first, so that no later step or callback takes this prey for one still being eaten.
    auto prey = std::exchange(_eatArmature, nullptr);
    auto eaten = prey->fishEntity;
    // Before the prey is handed back, while its record is still as it was when eaten.
    if (eaten->lifeTime > 0) ResurgenceFish(eaten);
    prey->PlayDieAction(nullptr);
    prey->transform->localScale(_scall);
    Sea().ReturnFishArmature(prey);
    // Comes after the prey is dealt with, because it may replace _mainFish.
    UpdateFishEntity(eaten);
    SoundManager::Instance()->PlayAssetBundleSound(AudioNameConst::eatMusic);
}

void LevelEnter::OnAnimationComplete(std::string, ArmatureEvent eventObject) {
    if (!_isGame || !_eatArmature || !_eatArmature->fishGard) return;
    const std::string ended = eventObject.armature->lastAnimationName();
    // The bite has closed: the prey dies and the player chews at half speed. It is swallowed only
    // when the second animation ends.
    if (ended == AnimationNameConst::attack1) {
        auto player = _mainFish->fishEntity, prey = _eatArmature->fishEntity;
        _eatArmature->fishGard->object->SetActive(false);
        _eatArmature->PlayDieAction(_mainFish);
        _mainFish->Play(AnimationNameConst::attack2, 1);
        _mainFish->moveSpeed = float(player->speed) * 0.5f;
        _mainFish->AddFishGrad(prey);
        // The same sum that UpdateFishEntity will reach on swallowing, so the effect plays only if
        // the form is about to change. A player of 8 who eats a 3 gets to 11 and shows it if a
        // form starts at 10.
        auto form = DataManager::Instance()->GetFishByGrade(prey->initValue + player->currentValue);
        if (!form || form->fishID == player->fishID || !_changeEffectObj) return;
        _changeEffectObj->SetActive(true);
        _changeParticle->Play();
    } else if (ended == AnimationNameConst::attack2) {
        Swallow();
        // After Swallow, so that the text and the check for the end see the new value. The player
        // is read from the member again, since it may be a new fish.
        _levelTxt->text(Sea().GetTargetData());
        _mainFish->Play(AnimationNameConst::stand, 0);
        _mainFish->moveSpeed = float(_mainFish->fishEntity->speed);
        if (Sea().GetIsEndGame()) EndWith(Win());
    }
}

void LevelEnter::UpdateFishEntity(SharedRef<FishEntity> fe) {
    auto before = _mainFish;
    // The value grows even when the form stays the same; the rest is only for a change of form.
    const int value = before->fishEntity->currentValue += fe->initValue;
    auto form = DataManager::Instance()->GetFishByGrade(value);
    if (!form || form->fishID == before->fishEntity->fishID) return;

    auto entity = std::make_shared<FishEntity>();
    entity->InitFromCsv(form);
    // The new row knows only where its form begins, so the sum reached so far must be carried
    // over, or the player would lose what it ate beyond that.
    entity->currentValue = value;
    entity->isMain = true;
    auto fish = Sea().GetMainFishArmature(entity->name, gameSceneTrf);
    fish->BindingFishGradView(before->fishGard);
    fish->initWizardActor(entity, before->transform->position());
    fish->SetInitValue(before);
    if (_changeEffectObj) fish->SetChangeEffect(_changeEffectObj);
    Sea().mainFishEntity = entity;
    // The old fish is handed back last, because its label, its place and its state are still
    // needed above.
    Sea().ReturnMainFishArmature(before);
    _mainFish = fish;
}

// ---- being eaten -----------------------------------------------------------------------------------------------------------------

void LevelEnter::ReleaseEnemy() {
    auto enemy = std::exchange(_enemyArmature, nullptr);
    if (!enemy) return;
    // Without this, the fish would go on reporting its animations here while it swims about as an
    // ordinary one.
    enemy->armatureComponent->onComplete.Remove({this, &LevelEnter::OnEnemyAnimationComplete});
    enemy->Play(AnimationNameConst::stand, 0);
}

void LevelEnter::OnEnemyAnimationComplete(std::string, ArmatureEvent eventObject) {
    constexpr float ReachOfABite = 0.8f;  // for each unit of the bigger one's scale
    if (!_isGame || !_enemyArmature || !_mainFish) return;
    const std::string ended = eventObject.armature->lastAnimationName();
    auto enemy = _enemyArmature->transform, player = _mainFish->transform;
    if (ended == AnimationNameConst::attack1) {
        // The bigger scale of the two counts: with scales of 0.5 and 1.5 the bite lands within 0.8
        // * 1.5 = 1.2 units. That is a stricter test than the box that started the attack, so the
        // player can still get away.
        const float reach = ReachOfABite * std::max(enemy->localScale().x, player->localScale().x);
        if (Vector3::Distance(enemy->position(), player->position()) < reach) {
            _mainFish->PlayDieAction(_enemyArmature);
            _enemyArmature->Stop();
            _mainFish->armatureComponent->sortingOrder = 2;
            SoundManager::Instance()->PlayAssetBundleSound(AudioNameConst::eatMusic);
            if (_mainFish->fishGard) _mainFish->fishGard->object->SetActive(false);
            _enemyArmature->Play(AnimationNameConst::attack2, 1);
        } else if (!IsIn(_enemyArmature, _enemyArmature->size)) ReleaseEnemy();
    } else if (ended == AnimationNameConst::attack2) {
        // With _mainFish null, the steps, the steering and the callbacks leave the eaten player
        // alone from here on.
        auto eaten = std::exchange(_mainFish, nullptr);
        eaten->PlayDieAction(nullptr);
        _enemyArmature->PlayDieAction(nullptr);
        // Undoes the order given when the bite landed, before the fish is handed back.
        eaten->armatureComponent->sortingOrder = 1;
        Sea().ReturnMainFishArmature(eaten);
        ReleaseEnemy();
        EndWith(Fail());
    }
}

// ---- the end ---------------------------------------------------------------------------------------------------------------------

constexpr float SecondsToWatch = 2.8f;

void LevelEnter::EndWith(Routine end) {
    auto running = StartRoutine(std::move(end));
    // The routine may already have told the host, and the host may have started a new round,
    // before StartRoutine returns. Then _isGame is true again, and the routine isn't kept as the
    // one for the next StartGame to stop.
    if (!_isGame) _closeGameRoutine = running;  // the host may have begun anew
}

Routine LevelEnter::Win() { return End(AudioNameConst::sucessMusic, "Win"); }
Routine LevelEnter::Fail() { return End(AudioNameConst::loseMusic, "Fail"); }

// The strings are taken by value because a coroutine can outlive the call that made it.
Routine LevelEnter::End(std::string music, std::string command) {
    EndPlay();
    SoundManager::Instance()->PlayAssetBundleSound(music);
    CloseCanvas();
    kits::RunAction(_btnNames, command);
    co_await Seconds(SecondsToWatch);
    // If a new round has begun during the wait, the fish in the sea belong to it and must stay.
    if (!_isGame) Sea().ClearFishArmature();
}

// ---- the joystick ----------------------------------------------------------------------------------------------------------------

void LevelEnter::OnOnGameJoystickStart(Common::EventBase) {
    auto joystick = GameJoystickManager::Instance();
    joystick->DragAction = {this, &LevelEnter::OnDragAction};
    joystick->moveCamera(fishCamera);
}

void LevelEnter::OnDragAction(Vector3 position, Vector3 angle) {
    if (!_mainFish || !_isGame) return;
    // The position is really a direction of length 1, so each drag event sets a target one unit
    // ahead. With _right at 3, a player at 6.2 dragged to the right aims at 7.2 and is held at
    // 6.6.
    const Vector3 target = _mainFish->transform->position() + position;
    _mainFish->MoveToPosition({Clamp(target.x, _maxMoveLeft, _maxMoveRigh), Clamp(target.y, _maxMoveDown, _maxMoveUp)});
    _mainFish->SetDragRotation(angle);
}

void LevelEnter::OnGameJoystickUp(Common::EventBase obj) {
    auto finger = obj.Arguments<EventArgs::GameJoystickUpEventArgs>();
    if (!_mainFish || !_isGame || !finger) return;
    // Making its own place the target stops the fish where it is when the drag ends. A tap sends
    // it to the place touched.
    if (finger->IsDrag) return _mainFish->MoveToPosition(_mainFish->transform->position());
    _mainFish->MoveToPosition(finger->UpPosition);
    _mainFish->MoveToRotation(finger->DownPosition);
}

}
