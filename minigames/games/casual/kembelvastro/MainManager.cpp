/*
 * Sets up the camera, sounds and root object that a level plays with, announces its start and
 * passes its result and the screens' buttons on to the entry. Awake has to run first, since the
 * other methods use the audio sources and GameRoot it creates. From there LevelStart leads by way
 * of the GameStart event to the level's countdown, and Succeed or Failed reports the end. The
 * screens reach the manager through Main(), which is null while there is no manager.
 */
#include "minigames/games/casual/kembelvastro/MainManager.h"
#include "engine/animation/animator.h"
#include "engine/draw/screen.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/casual/kembelvastro/KemBelvastroEnter.h"
#include "minigames/games/casual/kembelvastro/Props.h"
#include "minigames/kits/small/Carried.h"
#include "minigames/kits/starter/LevelEnter.h"

using namespace engine;

DESCRIBE(KemBelvastro::Script::AudioData, DataAsset) { FIELDS(MainUIBGM, GameBGM, victoryBGM, FailedEffect, SucceedEffect, ClickEffect) }
DESCRIBE(KemBelvastro::Script::Manager::DataManager::DataManager, kem::SaveFile) { VIEWS(Instance) }
DESCRIBE(KemBelvastro::Script::Manager::EventManager::EventManager) { METHODS(AddEvent, RemoveEvent, RemoveAllEvents, DispatchEvent) }
DESCRIBE(KemBelvastro::Script::Manager::Main::MainManager, Component) {
    FIELDS(LightMaterial, DeathEffect, Victory, Levels, Audios, bLight, MainUI)
    STATE(BGM, Effect, mainCamera, _DeathObj, GameRoot, LevelIsOver, CanFailedNum, Line, GameStart)
    STATICS(Instance)
    METHODS(LevelStart, Succeed, Failed, SpawnDeathEffect, DestroyLine, PlayClickAudio, BackHome, CloseLevel, ChangeLight, ResetFailedNum)
}
DESCRIBE(KemBelvastro::Script::UI::MainUI, Component) {
    FIELDS(CountDown, LevelDescription, LevelIndex)
    METHODS(BackToChooseUI, Reset)
}
DESCRIBE(KemBelvastro::Script::UI::StartUI, Component) { METHODS(StartGame, ChooseLevel) }
DESCRIBE(KemBelvastro::Script::UI::SucceedUI, Component) { METHODS(NextLevel, OpenChooseLevel) }
DESCRIBE(KemBelvastro::Script::UI::FailedUI, Component) { METHODS(TryAgain, OpenChooseLevel) }
DESCRIBE(KemBelvastro::Script::UI::ChooseLevelUI, Component) {
    FIELDS(levelItem, levelRoot, LevelPassText, Buttons, passed, now, locked)
    METHODS(BackToStart)
}

namespace KemBelvastro {

static const auto& levelEnter = kits::CarryClass(classOf<starter::LevelEnter>, "KemBelvastro.Script.LevelEnter");

static Ref<MainManager> Main() { return MainManager::Instance; }
Ref<SceneObject> Kit::Level() { return Main() ? Main()->object : nullptr; }

void MainManager::Awake() {
    WithInstance::Awake();
    auto eye = CreateObject("Camera", transform);
    eye->tag = "MainCamera";
    mainCamera = eye->AddComponent<Camera>();
    mainCamera->orthographic = true;
    mainCamera->nearClipPlane = -100;
    // The view grows with the screen's height relative to its width: 1080 by 1920 gives 1.778 *
    // 2.56 + 0.47, about 5.02. Without the casts, whole-number sides would cut the ratio to 1.
    mainCamera->orthographicSize = float(Screen::height) / float(Screen::width) * 2.56f + 0.47f;
    Time::targetFrameRate(60);
    BGM = object->AddComponent<AudioSource>();
    BGM->loop = true;
    PlayMusic(Audios->MainUIBGM);
    // A source of its own, so that an effect does not replace the music's clip.
    Effect = object->AddComponent<AudioSource>();
    GameRoot = CreateObject("GameRoot", transform);
}

// ---- the course of a level -----------------------------------------------------------------------------------------------------

void MainManager::LevelStart() {
    GameStart = true;
    // Shown before the event, because the Tick that the event sets going may hide the label again.
    MainUI->CountDown->object->SetActive(true);
    EventManager::DispatchEvent("GameStart");
}

void MainManager::Succeed() {
    PlayEffect(Audios->SucceedEffect);
    PlayMusic(Audios->victoryBGM);
    LevelIsOver = true;
    if (Victory) Instantiate(Victory, GameRoot->transform);
    // Level::Start places the manager under the level, so the search begins at the parent to reach
    // figures outside the manager too.
    for (auto& figure : transform->parent()->GetComponentsInChildren<Animator>()) figure->SetTrigger("Cheer");
    tqKemBelvastroEnter::Instance()->Finish();
}

void MainManager::Failed() {
    // The entry hears of the loss at once, BackHome follows half a second later. Level::ResetLevel
    // stops this routine, so it cannot send BackHome into a restarted level.
    StartRoutine(kem::FunctionLibrary::WaitSecondToDo({this, &MainManager::BackHome}, 0.5f));
    tqKemBelvastroEnter::Instance()->Fail();
}

void MainManager::SpawnDeathEffect(Vector3 position, float life) {
    // One effect at a time: a death before the last effect's life is over removes that effect
    // early.
    if (_DeathObj) Destroy(_DeathObj);
    _DeathObj = Instantiate(DeathEffect, position, Quaternion::identity, GameRoot->transform);
    Destroy(_DeathObj, life);
}

void MainManager::DestroyLine() {
    if (Line) DestroyNow(Line->object);
}

void MainManager::BackHome() {
    ResetFailedNum();
    EventManager::DispatchEvent("BackHome");
}

void MainManager::CloseLevel() {
    // The label is switched off separately, so it stays hidden when Level::Start shows MainUI
    // again, until LevelStart turns it on.
    MainUI->CountDown->object->SetActive(false);
    MainUI->object->SetActive(false);
    PlayMusic(Audios->MainUIBGM);
}

void MainManager::ChangeLight() {
    bLight = !bLight;
    auto saved = DataManager::Instance();
    // The new value has to be in the data before Save, or the old choice would be written.
    saved->GetData()->bLight = bLight;
    saved->Save();
    PlayClickAudio();
}

// ---- sounds --------------------------------------------------------------------------------------------------------------------

void MainManager::PlayMusic(Ref<AudioClip> clip) {
    if (BGM->clip() == clip) return;
    BGM->clip(clip);
    // On an inactive source the clip is just stored.
    if (BGM->activeAndEnabled()) BGM->Play();
}
void MainManager::PlayEffect(Ref<AudioClip> clip) {
    // Unlike PlayMusic, this has no check for the same clip, so a repeated effect starts afresh.
    Effect->clip(clip);
    if (Effect->activeAndEnabled()) Effect->Play();
}
void MainManager::PlayClickAudio() { PlayEffect(Audios->ClickEffect); }

// ---- screens -------------------------------------------------------------------------------------------------------------------

static void Click() {
    if (Main()) Main()->PlayClickAudio();
}
static void Leave(const Component& panel) {
    // Hiding the panel does not mute the click, which plays on the manager's source.
    panel.object->SetActive(false);
    Click();
}

void MainUI::BackToChooseUI() {
    Click();
    tqKemBelvastroEnter::Instance()->Back();
}
void MainUI::Reset() {
    CountDown->object->SetActive(false);
    tqKemBelvastroEnter::Instance()->Again();
}

void StartUI::StartGame() {
    Leave(*this);
    Main()->MainUI->object->SetActive(true);
}
void StartUI::ChooseLevel() { Leave(*this); }

// With the flag set, the next Tick ends the countdown without reporting a second result.
void SucceedUI::OnEnable() { Main()->LevelIsOver = true; }
void SucceedUI::NextLevel() {
    Main()->ResetFailedNum();
    Leave(*this);
}
void SucceedUI::OpenChooseLevel() {
    Main()->BackHome();
    Leave(*this);
}

void FailedUI::OnEnable() { Main()->LevelIsOver = true; }
void FailedUI::TryAgain() {
    object->SetActive(false);
    tqKemBelvastroEnter::Instance()->Reset();
}
void FailedUI::OpenChooseLevel() {
    Main()->BackHome();
    Leave(*this);
}

void ChooseLevelUI::OnEnable() {
    if (!levelItem) return;
    for (int i = 0; i < Main()->Levels->LevelList.count(); ++i) {
        // Buttons from an earlier showing are reused: with three children and five levels, indexes
        // 0 to 2 take the children and 3 and 4 are created.
        auto item = i < levelRoot->childCount() ? levelRoot->child(i)->object : Instantiate(levelItem, levelItem->transform->parent());
        item->transform->child(0)->GetComponent<Text>()->text(std::to_string(i + 1));
        auto button = item->GetComponent<Button>();
        // OnEnable runs at each showing, so without this a reused button would gather one more
        // handler every time.
        button->onClick.RemoveAll();
        button->onClick.Add([panel = Ref(this)] { Leave(*panel); });
        item->GetComponent<Image>()->sprite(passed);
        for (auto* mark : {"duihao", "xin"})
            if (auto t = item->transform->Find(mark)) t->object->SetActive(false);
    }
    DataManager::Instance()->Save();
}
void ChooseLevelUI::BackToStart() { Leave(*this); }

}
