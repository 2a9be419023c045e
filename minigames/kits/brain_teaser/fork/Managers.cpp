/*
 * Gathers the managers on one shared host object, carries events between threads, and holds the
 * logging and memory helpers. InstanceManager finds or makes the host, adds a manager to it when
 * first asked, and drops them together in Destroy. An event goes from Fire into its side's fired
 * queue, then in Process to doing, and from there through Call to the described method. The lock
 * of a side guards its listeners and its fired queue, and handlers run with it released.
 */
#include "minigames/kits/brain_teaser/fork/Managers.h"
#include "engine/draw/screen.h"
#include "minigames/kits/brain_teaser/fork/Host.h"
#include "minigames/kits/brain_teaser/fork/Screens.h"

DESCRIBE(Kulvane::ZrCore::DebugManager, brainteaser::BaseManager) { FIELDS(updateInterval) }
DESCRIBE(Kulvane::ZrCore::GameManager, brainteaser::BaseManager) {}
DESCRIBE(Kulvane::ZrCore::LevelManager, brainteaser::BaseManager) {
    STATE(currentMapID)
    METHODS(AddLevel, GetSceneName)
}
DESCRIBE(Kulvane::ZrCore::RecycleManager, brainteaser::BaseManager) {
    STATE(recycleTrans)
    METHODS(RecycleGO, RecycleTran)
}
DESCRIBE(Kulvane::ZrCore::SoundManager, brainteaser::SoundManager) {}
DESCRIBE(Kulvane::ZrCore::InstanceManager) {
    GETTER(Level, Self::Level)
    GETTER(Game, Self::Game)
    GETTER(Recycle, Self::Recycle)
    GETTER(Debug, Self::Debug)
    GETTER(Sound, Self::Sound)
    METHODS(Destroy)
}

namespace Kulvane::ZrCore {

// ---- managers ----------------------------------------------------------------------------------------------------------------------

void GameManager::OnDestroy() {
    // Takes back what Start added, by the same pair of object and method, so that the application
    // holds no callback to a destroyed manager.
    App::onLowMemory.Remove({this, &GameManager::OnLowMemory});
    LogInfo("~GameManager was destroyed");
}

void LevelManager::AddLevel(int sceneIndex) { LoadSceneAsync(std::to_string(sceneIndex), true); }
std::string LevelManager::GetSceneName() const { return Scene::active()->name(); }

void RecycleManager::Awake() {
    recycleTrans = transform->Find("RecycleRoot");
    // A root that is already a child is used where it stands; the far position is given to a new
    // one alone.
    if (recycleTrans) return;
    recycleTrans = CreateObject("RecycleRoot")->transform;
    recycleTrans->position({100000, 100000, 100000});
    recycleTrans->SetParent(transform);
}
void RecycleManager::RecycleGO(const Ref<SceneObject>& object) {
    object->transform->SetParent(recycleTrans);
    // A zero offset puts the object exactly on the root, whatever place it had before.
    object->transform->localPosition({});
    engine::Destroy(object);
}

Ref<AudioClip> SoundManager::LoadClip(const std::string& name) { return BundleLoader::LoadAudioClip(name); }
void SoundManager::UnloadClip(const Ref<AudioClip>& clip) { ResourceLoad.UnloadResource(clip); }

InstanceManager& InstanceManager::Instance() {
    static InstanceManager instance;
    // Without a host, at first use or after Destroy, the old entries are worthless, since managers
    // are components of the host. An object already named GameManager is adopted, and joined_ then
    // keeps Destroy from destroying it.
    if (!instance.host_) {
        instance.managers_.clear();
        instance.host_ = Find("GameManager");
        instance.joined_ = bool(instance.host_);
        if (!instance.joined_) instance.host_ = CreateObject("GameManager");
    }
    return instance;
}
void InstanceManager::Destroy() {
    auto& all = Instance();
    // The map is emptied before the first manager goes, so a manager that asks for another while
    // it is being destroyed can't disturb this loop.
    for (auto& [name, manager] : std::exchange(all.managers_, {})) DestroyNow(manager);
    auto host = std::exchange(all.host_, {});
    if (!all.joined_) DestroyNow(host);
}

// ---- events ------------------------------------------------------------------------------------------------------------------------

Event::Side Event::out_, Event::in_;
std::atomic<bool> Event::paused_ = false;
static const AtStage stopping(Stage::Stopping, Event::clear);

bool Event::Side::Has(const std::string& event) {
    std::lock_guard hold(lock);
    return listeners.contains(event);
}

bool Event::Side::Register(const std::string& event, const Ref<Object>& who, const std::string& name) {
    // Removing first keeps a pair of object and method from being listed twice for one event;
    // registering it again moves it to the end of the order.
    Remove(event, who, name);
    auto* method = who ? who->type().FindMethod(name) : nullptr;
    if (!method) {
        Dbg::DEBUG_MSG(Format("Event::register: {} not found method[{}]", who ? who->name() : "", name));
        return false;
    }
    std::lock_guard hold(lock);
    listeners[event].push_back(std::make_shared<const Listener>(Listener{who, method}));
    return true;
}

bool Event::Side::Remove(const std::string& event, const Ref<Object>& who, const std::string& name) {
    std::lock_guard hold(lock);
    auto found = listeners.find(event);
    if (found == listeners.end()) return false;
    auto& all = found->second;
    auto one = std::ranges::find_if(all, [&](auto& each) { return each->who.object() == who.object() && each->method->name == name; });
    if (one == all.end()) return false;
    all.erase(one);
    return true;
}
bool Event::Side::Remove(const Ref<Object>& who) {
    std::lock_guard hold(lock);
    for (auto& [event, all] : listeners) std::erase_if(all, [&](auto& each) { return each->who.object() == who.object(); });
    return true;
}

void Event::Side::Fire(const std::string& event, const Arguments& arguments) {
    std::lock_guard hold(lock);
    auto found = listeners.find(event);
    if (found == listeners.end()) return;
    // Each listener gets an entry of its own. The entry shares the listener, so a Remove after
    // this point doesn't stop the call. An event that has no listener now is dropped, not kept for
    // later ones.
    for (auto& listener : found->second) fired.push_back({listener, arguments});
}

static void Call(Object& who, const Method& method, const Event::Arguments& given) {
    auto& signature = *method.signature;
    if (signature.count != given.count()) throw Error(Format("{} arguments are expected, not {}", signature.count, given.count()));
    // Each argument is converted into a fresh value of the parameter's type. held owns these
    // values, while arguments has just their addresses, so held must live until the call is done.
    std::vector<std::shared_ptr<void>> held;
    std::vector<void*> arguments;
    for (int i = 0; i < given.count(); ++i) {
        held.push_back(MakeShared(*signature.parameters[i]));
        if (!Assign(held.back().get(), *signature.parameters[i], given[i])) throw Error(Format("argument {} doesn't fit", i + 1));
        arguments.push_back(held.back().get());
    }
    arguments.push_back(nullptr);
    auto result = signature.result->kind == Kind::None ? nullptr : MakeShared(*signature.result);
    method.Call(&who, arguments.data(), result.get());
}

void Event::Side::Process(const char* name, const std::atomic<bool>* paused) {
    {
        // The lock covers just this move. Handlers may therefore fire or register without waiting
        // on a lock their own thread holds, and what they fire stays in fired until the next
        // Process.
        std::lock_guard hold(lock);
        doing.insert(doing.end(), fired.begin(), fired.end());
        fired.clear();
    }
    // The pause is looked at before each event: if the second of five handlers pauses the out
    // side, three stay in doing and go first once it is resumed.
    while (!doing.empty() && !(paused && *paused)) {
        // A copy, as the handler may clear doing while its listener and arguments are still in
        // use.
        const Fired next = doing.front();
        try {
            Call(*next.listener->who, *next.listener->method, next.arguments);
        } catch (const std::exception& error) {
            Dbg::ERROR_MSG(Format("Event::{}: event={}\n{}", name, next.listener->method->name, error.what()));
        }
        if (!doing.empty()) doing.pop_front();  // a handler may have emptied it
    }
}

void Event::clearFiredEvents() {
    for (Side* side : {&out_, &in_}) {
        std::lock_guard hold(side->lock);
        side->fired.clear();
        side->doing.clear();
    }
    // A pause ends together with the events it held back.
    resume();
}
void Event::clear() {
    for (Side* side : {&out_, &in_}) {
        std::lock_guard hold(side->lock);
        side->listeners.clear();
    }
    clearFiredEvents();
}

// ---- tools -------------------------------------------------------------------------------------------------------------------------

std::string Dbg::getHead() { return "[" + Date::Now().Text("yyyy-MM-dd HH:mm:ss fff") + "] "; }
void Dbg::DEBUG_MSG(const std::string& text) {
    // Levels rise from DEBUG to NOLOG, and a message passes when its own level is at least
    // debugLevel: at WARNING this one is silent, at NOLOG all three are.
    if (debugLevel <= DEBUGLEVEL::DEBUG) LogInfo(getHead() + text);
}
void Dbg::WARNING_MSG(const std::string& text) {
    if (debugLevel <= DEBUGLEVEL::WARNING) LogWarning(getHead() + text);
}
void Dbg::ERROR_MSG(const std::string& text) {
    if (debugLevel <= DEBUGLEVEL::ERROR) LogError(getHead() + text);
}

void Profile::end() const {
    const int64_t milliseconds = (Time::wallMilliseconds() - start_) % 1000;
    if (milliseconds >= 100) Dbg::WARNING_MSG(Format("Profile::profile(): '{}' took {} ms", name_, milliseconds));
}

RandomCreator& RandomCreator::Instance() {
    static RandomCreator instance;
    return instance;
}

void MemoryUtil::ClearMemory() {
    // The pool goes first, because its references would keep textures and sprites in use.
    UiPkgTextureManager::Instance().RemoveUnusedTexture();
    UnloadUnusedAssets();
}

Vector2 ParseUtil::World2UiPkgObjPoint(const Ref<Camera>& camera, Vector3 worldPoint, const Ref<package::Element>& target) {
    const Vector3 at = camera->WorldToScreenPoint(worldPoint);
    // Turns the height around: on a screen 1080 high, a point at 1000 from the bottom is 80 from
    // the top.
    const Vector2 point{at.x, float(Screen::height) - at.y};
    return target ? target->GlobalToLocal(point) : package::Root::Instance()->GlobalToLocal(point);
}

}
