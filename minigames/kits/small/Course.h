#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/Utilities.h"

// Games on a course: it lies there until the first tap, is run, and ends in a banner. The host's requests reach the manager
// on the game's root, which the game's screens stand below.
namespace kits {
using namespace engine;

struct CourseEvents {  // on the game's bus
    static constexpr int Defeat = 100, Win = 101, Start = 102, Reset = 103;
};

struct CourseLayers {
    static const int LAYER_TERRAIN, LAYER_OBSTACLE;
    static const int LAYERMASK_TERRAIN, LAYERMASK_OBSTACLE, LAYERMASK_GROUND;
};

enum class GameState { Idle, Playing, End };  // each game carries it under its own name

class CourseManager;

class CourseEntry : public tq::GameEntry {
public:
    // Whether two layers meet, changed until Reset.
    struct CollisionItem {
        int a, b;
        bool oldVal;
        CollisionItem(int a, int b, bool ignore);
        void Reset() const;
    };

    float OldValue_ContactOffset = 0;  // as the host had it; the session's end puts it back
    List<CollisionItem> mIgnoreList;   // taken back by Close
    int Level = 0;                     // of the last Open

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Close() override;

protected:
    CourseEntry();
    void EndPlay() override;  // the banner
    // Builds the game's root; not when the host has failed the level meanwhile.
    void LoadGame(const std::string& path, std::function<void()> then);
    Ref<CourseManager> Manager() const;

private:
    bool closing_ = false;  // "Close" is being told
};

class CourseManager : public starter::BaseEntity {
public:
    Ref<Camera> gameCamera;
    Ref<SceneObject> levelGo, uiGo;  // the course, the screens
    GameState _state = GameState::Idle;
    float timeScale = 0;  // before the pause

    Ref<Camera> GameCamera() const { return gameCamera; }
    GameState State() const { return _state; }
    void State(GameState v) { _state = v; }
    int run() const { return run_; }  // another one after each reset

    virtual Ref<CourseEntry> Entry() const = 0;
    virtual starter::TypedEvents& Events() const = 0;
    virtual void OnReset() = 0;

    void Awake() override;
    void OnPause();
    void OnResume();
    void Success() { End(CourseEvents::Win); }
    void Fail() { End(CourseEvents::Defeat); }
    void Close();
    void ShowGuide() { Guide(true); }
    void DestroyGuide() { Guide(false); }

protected:
    int run_ = 0;

private:
    void End(int event);
    void Guide(bool shown);
};

// The level's screen, with buttons to start anew and to give up.
class CourseView : public Component {
public:
    void OnClickReset();
    void OnClickGoBack();
};

// A banner at the end of the run, for as long as its animation lasts.
class GameEndView : public Component {
public:
    Ref<AudioSource> audioSource;
    int EndType = 1;  // 1 defeat, 2 win

    void Awake() override;
    void OnDestroy() override;
    void OnDefeat();
    void OnWin();
    void OnAnimationComplete();

private:
    void Show(bool restart);
    starter::TypedEvents* events_ = nullptr;
};

}
