#pragma once
#include "minigames/kits/shell_b/Shell.h"

namespace engine {
class AudioClip;
class AudioSource;
}

namespace tessaly {

// A game's entry. It loads the level's template, which it keeps asleep for the game to copy, then the game's root.
class Entry : public tq::GameEntry {
public:
    Ref<SceneObject> levelGO;  // none where LevelPath gives none
    Ref<SceneObject> poolGO;   // the root's child "Pool"

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // in place, by the message of the game; before it runs, all is loaded anew
    void Pause() override;
    void Resume() override;
    void Finish();  // the level is won
    void Close() override;

protected:
    Entry() { lostLine = "Fail"; }
    virtual std::string LevelPath() const { return {}; }
    virtual bool HasLevel() const { return true; }  // false: nothing is loaded for this levelId
    virtual void Prepare() {}                       // a session has begun, nothing is loaded yet
    virtual void RestartGame() = 0;                 // after a Reset: sends the message, and switches to Main unless its handlers do
    List<Value> FinishValues(bool won) const override;
    void EndPlay() override;
    void TearDown() override;
    Shell& copy() const { return Shell::Of(*this); }

private:
    void LoadRoot();
};

// On the game's root: starts the managers, then drives them. A game overrides Update and its like, and tests isInit there.
class Launch : public Component {
public:
    bool isInit = false;

    void Awake() override;
    void Start() override;
    void Clear();
    virtual void StartBattle() = 0;  // the phase Battle has begun
    virtual void EndPlay() {}        // the level has failed: see to it that it can't go on, if it still does

protected:
    virtual Routine LoadTables() { co_return; }
    Shell& copy() const { return Shell::Of(*this); }

private:
    Routine InitClient();
};

// Runs the routines of Shell::Coroutine.
class CoDelegator : public Component {};

// Plays the clips of the folder "Sound". It stands beside the launcher: shell.launch->GetComponent<SoundMgr>().
class SoundMgr : public Component {
public:
    Ref<AudioSource> soundSource, bgSource;  // made unless the template has them
    float playCD = 0.1f;                     // the least seconds between two plays of a sound

    void Start() override;
    void PlayMusic(const std::string& name);
    float GetMusicLength() const;
    void PlaySound(const std::string& name);
    void SetMusicVol(float vol, bool close);
    void SetSoundVol(float vol, bool close);

private:
    Ref<AudioClip> Clip(const std::string& name) const;
    std::map<std::string, double> playRecord;  // when each was played last
};

}
