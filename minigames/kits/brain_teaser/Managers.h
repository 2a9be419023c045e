#pragma once
#include "engine/core/engine.h"
#include "engine/device/sound.h"
#include <mutex>
#include <typeindex>

// The managers that the brain-teaser framework and its fork have in common. Each copy decides how they are reached.
namespace brainteaser {
using namespace engine;

class BaseManager : public Component {};

// Brings work to the main thread, from any thread, and takes some off it.
class LoomManager : public BaseManager {
public:
    static constexpr int maxThreads = 8;  // actions beside the main thread at once

    void QueueOnMainThread(std::function<void()> action, float seconds = 0);  // game seconds; 0: in the next frame
    void RunAsync(std::function<void()> action);                              // waits for its turn when all threads are busy
    void Update() override;

private:
    struct Delayed {
        double due;
        std::function<void()> action;
    };
    struct Threads {  // the workers' side: it may outlive the manager
        std::mutex lock;
        std::deque<std::function<void()>> waiting;
        int running = 0;
    };
    static void Work(const std::shared_ptr<Threads>& threads);

    std::mutex lock_;
    std::vector<std::function<void()>> actions_;
    std::vector<Delayed> delayed_;
    std::shared_ptr<Threads> threads_ = std::make_shared<Threads>();
};

// Something to be done once on the main thread.
class RunloopObserver {
public:
    bool recycle = false;  // kept for its next use

    virtual ~RunloopObserver() = default;
    virtual void Operate() {}
    virtual void Reset() {}
};

class ActionObserver : public RunloopObserver {
public:
    explicit ActionObserver(std::function<void()> action) : action_(std::move(action)) {}
    void Operate() override {
        if (action_) action_();
    }

private:
    std::function<void()> action_;
};

// Runs its observers in the next frame, and those that they add too.
class Runloop : public BaseManager {
public:
    static constexpr int MaxRecycle = 64;  // of each type
    using Observer = std::shared_ptr<RunloopObserver>;

    void AddObserver(const Observer& observer);  // from any thread
    Observer Pop();
    void RecycleObserver(const Observer& observer);
    Observer CreateObserverFromRecycle(const std::type_info& type);
    void Update() override;

private:
    std::mutex lock_;
    std::deque<Observer> queue_;
    std::map<std::type_index, std::deque<Observer>> recycled_;
};

// Short sounds under numbers of their own, and one piece of music.
class SoundManager : public BaseManager {
public:
    int Play2DEffect(const std::string& name, float delay = 0) { return Play2DEffect(name, false, delay, 1); }
    int Play2DEffect(const std::string& name, bool loops, float delay, float volume);
    void Stop2DEffect(int id);
    void StopAll2DEffect();
    bool Is2DEffectPlaying(int id) const;
    Ref<AudioSource> GetAudioSource(int id) const;  // none when it has ended
    void CheckIsOver();                             // frees the sources of those that have ended

    void PlayBackground(const std::string& name, float volume);  // goes on when it is playing already
    void StopBackground();

    bool Is2dEffectMute() const { return effectsMute_; }
    void Is2dEffectMute(bool v);
    bool IsBackgroundMute() const { return musicMute_; }
    void IsBackgroundMute(bool v);

    void Update() override;
    void OnDestroy() override;

protected:
    virtual Ref<AudioClip> LoadClip(const std::string& name) = 0;  // none plays silently
    virtual void UnloadClip(const Ref<AudioClip>&) {}

private:
    struct Effect {
        Ref<AudioSource> source;
        Ref<AudioClip> clip;
        double due = 0;  // when it begins; 0: it has
        bool over() const { return !due && !(source && source->isPlaying()); }
    };
    Ref<AudioSource> NewSource();

    int nextId_ = 0;
    bool effectsMute_ = false, musicMute_ = false;
    std::map<int, Effect> playing_;
    List<Ref<AudioSource>> sources_;  // of effects; idle ones are used again
    Ref<AudioSource> music_;
    Ref<AudioClip> musicClip_;
    std::string musicName_;
};

}
