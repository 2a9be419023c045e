#include "minigames/kits/brain_teaser/Managers.h"
#include "engine/data/jobs.h"

DESCRIBE(brainteaser::BaseManager, engine::Component) {}
DESCRIBE(brainteaser::LoomManager, brainteaser::BaseManager) {}
DESCRIBE(brainteaser::Runloop, brainteaser::BaseManager) {}
DESCRIBE(brainteaser::SoundManager, brainteaser::BaseManager) {
    METHODS(Stop2DEffect, StopAll2DEffect, Is2DEffectPlaying, GetAudioSource, CheckIsOver, PlayBackground, StopBackground)
    OVERLOAD(Play2DEffect, int(const std::string&, float))
    OVERLOAD(Play2DEffect, int(const std::string&, bool, float, float))
    METHOD(Play2DEffect, [](engine::Ref<Self> self, const std::string& name) { return self->Play2DEffect(name); })
    PROPERTIES(Is2dEffectMute, IsBackgroundMute)
}

namespace brainteaser {

// ---- the way to the main thread --------------------------------------------------------------------------------------------------

static std::atomic<double> now;  // the frame's time, for any thread
static void ReadClock() { now = Time::appTime(); }
static const AtStage started(Stage::Started, ReadClock), frameBegins(Stage::Input, ReadClock);

void LoomManager::QueueOnMainThread(std::function<void()> action, float seconds) {
    std::lock_guard hold(lock_);
    if (seconds == 0) actions_.push_back(std::move(action));
    else delayed_.push_back({now + seconds, std::move(action)});
}

void LoomManager::Update() {
    auto run = [](auto&& actions) {
        for (auto& action : actions) Guarded("an action for the main thread", action);  // one that fails loses no other
    };
    std::unique_lock hold(lock_);
    auto actions = std::exchange(actions_, {});
    hold.unlock();
    run(actions);

    hold.lock();
    std::vector<std::function<void()>> due;
    std::erase_if(delayed_, [&](Delayed& each) { return Time::Due(each.due, now) && (due.push_back(std::move(each.action)), true); });
    hold.unlock();
    run(due);
}

void LoomManager::RunAsync(std::function<void()> action) {
    std::lock_guard hold(threads_->lock);
    threads_->waiting.push_back(std::move(action));
    if (threads_->running == maxThreads) return;
    ++threads_->running;
    Jobs::Run([threads = threads_] { Work(threads); });
}
void LoomManager::Work(const std::shared_ptr<Threads>& threads) {
    for (;;) {
        std::unique_lock hold(threads->lock);
        if (threads->waiting.empty()) {
            --threads->running;
            return;
        }
        auto action = std::move(threads->waiting.front());
        threads->waiting.pop_front();
        hold.unlock();
        try {
            action();
        } catch (...) {  // its errors are its own
        }
    }
}

// ---- observers -------------------------------------------------------------------------------------------------------------------

void Runloop::AddObserver(const Observer& observer) {
    if (!observer) return;
    std::lock_guard hold(lock_);
    queue_.push_back(observer);
}
static Runloop::Observer TakeFirst(std::deque<Runloop::Observer>& queue) {
    if (queue.empty()) return {};
    auto first = queue.front();
    queue.pop_front();
    return first;
}
Runloop::Observer Runloop::Pop() {
    std::lock_guard hold(lock_);
    return TakeFirst(queue_);
}
void Runloop::RecycleObserver(const Observer& observer) {
    observer->Reset();  // may add another one
    std::lock_guard hold(lock_);
    const auto& used = *observer;
    auto& kept = recycled_[typeid(used)];
    if (kept.size() < MaxRecycle) kept.push_back(observer);
}
Runloop::Observer Runloop::CreateObserverFromRecycle(const std::type_info& type) {
    std::lock_guard hold(lock_);
    return TakeFirst(recycled_[type]);
}
void Runloop::Update() {
    while (auto observer = Pop()) {
        Guarded("an observer", [&] { observer->Operate(); });
        if (observer->recycle) RecycleObserver(observer);
    }
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

Ref<AudioSource> SoundManager::NewSource() {
    auto source = object->AddComponent<AudioSource>();
    source->playOnEnable = false;
    return source;
}

int SoundManager::Play2DEffect(const std::string& name, bool loops, float delay, float volume) {
    CheckIsOver();
    auto busy = [&](const Ref<AudioSource>& source) {
        return std::ranges::any_of(playing_, [&](auto& each) { return each.second.source == source; });
    };
    auto idle = std::ranges::find_if_not(sources_, busy);
    if (idle == sources_.end()) {
        sources_.Add(NewSource());
        idle = sources_.end() - 1;
    }

    const auto source = *idle;
    auto clip = LoadClip(name);
    source->clip(clip);
    source->loop = loops;
    source->mute = effectsMute_;
    source->volume = volume;
    playing_[nextId_] = {source, clip, delay > 0 ? Time::playTime() + delay : 0};
    if (delay <= 0) source->Play();
    return nextId_++;
}

void SoundManager::Update() {
    for (auto& [id, effect] : playing_)
        if (effect.due && Time::Due(effect.due, Time::playTime())) {
            effect.due = 0;
            effect.source->Play();
        }
    CheckIsOver();
}
void SoundManager::OnDestroy() {  // its object may stay
    StopAll2DEffect();
    StopBackground();
    for (auto& source : sources_) Destroy(source);
    Destroy(music_);
}
void SoundManager::CheckIsOver() {
    List<int> over;
    for (auto& [id, effect] : playing_)
        if (effect.over()) over.Add(id);
    for (int id : over) Stop2DEffect(id);
}
void SoundManager::Stop2DEffect(int id) {
    auto effect = playing_.extract(id);
    if (effect.empty()) return;
    if (auto& source = effect.mapped().source) source->Stop();
    if (effect.mapped().clip) UnloadClip(effect.mapped().clip);
}
void SoundManager::StopAll2DEffect() {
    while (!playing_.empty()) Stop2DEffect(playing_.begin()->first);
}
Ref<AudioSource> SoundManager::GetAudioSource(int id) const {
    auto effect = playing_.find(id);
    return effect == playing_.end() ? Ref<AudioSource>() : effect->second.source;
}
bool SoundManager::Is2DEffectPlaying(int id) const {
    auto effect = playing_.find(id);
    return effect != playing_.end() && !effect->second.over();
}

void SoundManager::PlayBackground(const std::string& name, float volume) {
    if (!music_) music_ = NewSource();
    if (music_->isPlaying() && musicName_ == name) return;
    StopBackground();
    musicName_ = name;
    musicClip_ = LoadClip(name);
    music_->clip(musicClip_);
    music_->loop = true;
    music_->mute = musicMute_;
    music_->volume = volume;
    music_->Play();
}
void SoundManager::StopBackground() {
    if (music_ && music_->isPlaying()) {
        music_->Stop();
        musicName_.clear();
    }
    if (auto clip = std::exchange(musicClip_, {})) UnloadClip(clip);
}

void SoundManager::Is2dEffectMute(bool v) {
    for (auto& source : sources_) source->mute = v;
    effectsMute_ = v;
}
void SoundManager::IsBackgroundMute(bool v) {
    if (music_) music_->mute = v;
    musicMute_ = v;
}

}
