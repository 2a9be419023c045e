#include "engine/core/internals.h"
#include "engine/data/text.h"

namespace engine {

Event<Ref<Scene>> Scene::onLoaded;
Event<Ref<Scene>, Ref<Scene>> Scene::onActiveChanged;

static void RunHook(Component& c, void (Component::*hook)(), const char* name) {
    try {
        (c.*hook)();
    } catch (const std::exception& e) {
        LogError(Format("{}.{} of \"{}\"", c.type().name, name, c.name()), e);
    }
}

// By the order of their classes. Mostly they are already, and sorting would ask for memory.
static void PutInOrder(List<Ref<Component>>& all) {
    auto earlier = [](auto& a, auto& b) { return a->type().order < b->type().order; };
    if (!std::ranges::is_sorted(all, earlier)) std::ranges::stable_sort(all, earlier);
}

// ---- the loaded scenes ---------------------------------------------------------------------------------------------------------

static List<Ref<Scene>> scenes;
static Ref<Scene> activeScene, keptScene;  // kept: of the objects that no scene load takes away

bool Internals::closed = false;

static Ref<Scene> AddScene(std::string_view name, int number) {
    auto s = New<Scene>();
    Internals::InitScene(*s, name, number);
    scenes.push_back(s);
    return s;
}
const List<Ref<Scene>>& Scene::all() { return scenes; }
Ref<Scene> Scene::active() { return activeScene; }
void Scene::active(Ref<Scene> v) {
    if (!v || v == activeScene) return;
    auto old = std::exchange(activeScene, v);
    onActiveChanged(old, v);
}
Ref<Scene> Scene::Find(std::string_view name) {
    for (auto& s : scenes)
        if (s->name() == name) return s;
    return {};
}

void KeepAcrossScenes(Ref<SceneObject> o) {
    if (!o || o->transform->parent()) return;  // only roots can be kept
    if (!keptScene) keptScene = AddScene("kept", -1);
    Internals::Place(*o->transform, nullptr, keptScene.get());
}

Scene* Internals::SceneFor(const Ref<Transform>& parent) {
    if (parent) return parent->object->scene_;
    if (parent.object()) throw Error("a destroyed object can't be a parent");
    if (closed) throw Error("no object can be made while everything ends");
    if (!activeScene) activeScene = AddScene("", -1);
    return activeScene.get();
}

void Internals::Unload(Scene& s) {
    constexpr int mostRounds = 100;
    const bool before = closed;
    for (int round = 0; !s.roots_.empty() && round <= mostRounds; ++round) {  // hooks may make more
        if (round == mostRounds) {
            LogError(Format("the objects of the scene \"{}\" don't end: their last hooks make new ones", s.name()));
            closed = true;
        }
        for (auto& r : List<Ref<Transform>>(s.roots_))
            if (r) End(*r->object);
    }
    closed = before;
    s.loaded_ = false;
    scenes.Remove(Ref(&s));
    if (activeScene.get() == &s) activeScene = nullptr;
    Bury(s);
}

// ---- loading scenes ------------------------------------------------------------------------------------------------------------

static List<std::shared_ptr<SceneLoad>> loads;
static List<std::pair<Ref<Scene>, std::shared_ptr<SceneLoad>>> unloads;

// The scenes of the app, one name a line: a scene's number is its line.
static List<std::string> SceneNames() {
    auto names = Split(Replace(WithoutByteOrderMark(ReadFile("scenes/scenes.txt").value_or("")), "\r", ""), "\n");
    std::erase(names, "");
    return names;
}

std::shared_ptr<SceneLoad> LoadSceneAsync(std::string_view name, bool additive) {
    auto l = std::make_shared<SceneLoad>(SceneLoad{.scene = std::string(name), .additive = additive});
    loads.push_back(l);
    return l;
}
void LoadScene(std::string_view name) { LoadSceneAsync(name); }
std::shared_ptr<SceneLoad> UnloadSceneAsync(Ref<Scene> scene) {
    auto l = std::make_shared<SceneLoad>();
    if (scene) unloads.push_back({scene, l});
    return l;
}

static void UnloadAll(bool keptToo) {
    for (int round = 0; round < 10; ++round)  // a hook that found no scene any more has made one
        for (auto& s : List<Ref<Scene>>(scenes))
            if (keptToo || s != keptScene) Internals::Unload(*s);
}

static void Switch(SceneLoad& load) {
    auto names = SceneNames();
    int number = -1;
    if (!load.scene.empty() && load.scene.find_first_not_of("0123456789") == std::string::npos) {
        number = std::atoi(load.scene.c_str());
        if (number >= names.count()) return LogError(Format("there is no scene number {}", number));
        load.scene = names[number];
    } else number = names.IndexOf(load.scene);
    auto content = Load<Template>("scenes/" + Lower(load.scene) + ".scene");
    if (!content) return;  // the present scenes stay; the log has the reason
    if (!load.additive) UnloadAll(false);
    auto s = AddScene(load.scene, number);
    if (!load.additive || !activeScene) Scene::active(s);
    auto root = Instantiate(content, Ref<Transform>());  // sleeps, as the file's root is switched off: its children are the scene's roots
    for (auto& t : List<Ref<Transform>>(root->transform->children())) {
        Internals::Place(*t, nullptr, s.get());
        t->localPosition(t->localPosition());
    }
    DestroyNow(root);
    List<Ref<Component>> woken;
    for (auto& t : s->roots()) Internals::Collect(*t->object, true, woken);
    Internals::WakeUp(woken);
    Scene::onLoaded(s);
}

// ---- destruction ---------------------------------------------------------------------------------------------------------------

static List<Ref<Object>> marked;                         // go before this frame is drawn
static std::multimap<double, Ref<Object>> later;         // by game time
static std::deque<std::pair<double, Ref<Object>>> dead;  // since when; late callbacks may still read them

void Destroy(const Ref<Object>& o, float delay) {
    if (!o) return;
    if (delay > 0) later.emplace(Clock::the().gameTime + delay, o);
    else if (Internals::Mark(*o)) marked.push_back(o);
}
void DestroyNow(const Ref<Object>& o) {
    if (!o) return;
    Ref<Object> keep = o;
    if (auto s = dynamic_cast<SceneObject*>(keep.get())) Internals::End(*s);
    else if (auto c = dynamic_cast<Component*>(keep.get())) Internals::End(*c);
    else Internals::Bury(*keep);
}

void Internals::Bury(Object& o) {
    if (std::exchange(o.destroyed_, true)) return;
    if (o.type().isComponent) {  // also what its last hook has begun
        EndRoutinesOf(static_cast<Component&>(o));
        EndCallsOf(static_cast<Component&>(o));
    }
    dead.push_back({Clock::the().unscaledTime, Ref(&o)});
}
void Internals::End(Component& c) {
    if (c.going_ || c.destroyed_) return;
    if (dynamic_cast<Transform*>(&c)) return LogError(Format("the transform of \"{}\" can't be destroyed alone", c.name()));
    Ref<Component> keep(&c);
    c.going_ = true;
    SwitchOff(c);
    if (c.awake_ && c.Has(Hook::OnDestroy)) RunHook(c, &Component::OnDestroy, "OnDestroy");
    if (c.object) c.object->components_.Remove(keep);
    Bury(c);
}
void Internals::End(SceneObject& o) {
    if (o.going_ || o.destroyed_) return;
    Ref<SceneObject> keep(&o);
    List<Ref<SceneObject>> all;  // parents first, as it stood when the end began
    auto gather = [&](auto& self, SceneObject& s) -> void {
        all.push_back(Ref(&s));
        for (auto& c : s.transform->children_) self(self, *c->object);
    };
    gather(gather, o);
    for (auto& s : all) {
        s->going_ = true;
        s->active_ = false;
    }
    List<Ref<Component>> components;
    for (auto& s : all) components.AddRange(s->components_);
    for (auto& c : components) SwitchOff(*c);
    for (auto& c : components) {
        if (c->destroyed_ || std::exchange(c->going_, true)) continue;
        if (c->awake_ && c->Has(Hook::OnDestroy)) RunHook(*c, &Component::OnDestroy, "OnDestroy");
    }
    Place(*o.transform, nullptr, nullptr);
    // The hooks may have changed the tree: what left it goes too, and so does what came in.
    List<Ref<SceneObject>> newcomers;
    std::erase_if(all, [](auto& s) { return !s; });
    for (auto& s : all) {
        auto* parent = s->transform->parent_;
        if (s->scene_ || (parent && !parent->object->going_)) Place(*s->transform, nullptr, nullptr);
        for (auto& c : s->components_) Bury(*c);
    }
    for (auto& s : all) {
        for (auto& child : std::exchange(s->transform->children_, {})) {
            child->parent_ = nullptr;  // it may be held for longer
            if (!child->object->going_) newcomers.push_back(child->object);
        }
        Bury(*s);
    }
    for (auto& s : newcomers) End(*s);
}

static List<Ref<SceneObject>> templates;
void Internals::KeepTemplate(const Ref<SceneObject>& root) { templates.push_back(root); }

static void EmptyReferences(Object& o) {
    for (auto* k = &o.type(); k; k = k->base)
        for (auto& f : const_cast<Class*>(k)->Ready().fields) {
            void* at = f.flags & Field::Static ? nullptr : f.Address(&o);
            if (!at || !f.type->drop || f.type->kind == Kind::Text) continue;
            f.type->drop(at);
            f.type->make(at);
        }
}
void Internals::Empty(Object& o) {
    EmptyReferences(o);
    if (auto s = dynamic_cast<SceneObject*>(&o)) {
        s->transform = nullptr;
        s->components_.clear();
        s->scene_ = nullptr;
    }
    if (auto c = dynamic_cast<Component*>(&o)) {
        c->object = nullptr;
        c->transform = nullptr;
    }
}
void EmptyDeadObjects() {
    for (size_t i = 0; i < dead.size(); ++i) {
        Internals::Empty(*dead[i].second.object());
        dead[i].first = -1;
    }  // released at the end of the frame
}

// ---- the frame's passes --------------------------------------------------------------------------------------------------------

// Components that take part in a pass, by order of their class, then of their first switching on.
struct Pass {
    std::map<int, std::vector<Component*>> lists;  // the dead are kept alive until the lists have dropped them
};
static Pass passes[3];  // FixedUpdate, Update, LateUpdate
static constexpr Hook passHooks[] = {Hook::FixedUpdate, Hook::Update, Hook::LateUpdate};
static List<Ref<Component>> toStart;

constexpr uint64_t Bit(Hook hook) { return uint64_t(1) << int(hook); }
constexpr uint64_t rareHooks =
    Bit(Hook::OnWillRenderObject) | Bit(Hook::OnRenderObject) | Bit(Hook::OnParticleCollision) | Bit(Hook::OnParticleTrigger);
static List<Ref<Component>> rareListeners;  // to any of them

List<Ref<Component>> Listeners(Hook hook) {
    List<Ref<Component>> all;
    for (auto& c : rareListeners)
        if (c && c->Has(hook)) all.push_back(c);
    return all;
}

void Internals::SwitchOn(Component& c) {
    if (c.on_ || c.going_ || !c.enabled_ || !c.awake_ || !c.object->active_) return;
    c.on_ = true;
    if (c.Has(Hook::OnEnable)) RunHook(c, &Component::OnEnable, "OnEnable");
    if (!c.on_) return;
    for (int i = 0; i < 3; ++i)
        if (c.Has(passHooks[i]) && !(c.listed_ >> i & 1)) {
            c.listed_ |= uint8_t(1 << i);
            passes[i].lists[c.type().order].push_back(&c);
        }
    if (c.type().hooks & rareHooks) rareListeners.push_back(Ref(&c));
    if (c.started_) c.runs_ = true;
    else toStart.push_back(Ref(&c));
}
void Internals::SwitchOff(Component& c) {
    if (!c.on_) return;
    c.on_ = c.runs_ = false;
    if (c.type().hooks & rareHooks) rareListeners.Remove(Ref(&c));
    if (c.Has(Hook::OnDisable)) RunHook(c, &Component::OnDisable, "OnDisable");
}

// Older objects first, but for the orders of their classes. What a Start makes has its own Start in a further round.
void Internals::StartPending() {
    List<Ref<Component>> held;
    for (int round = 0; !toStart.empty() && round < 1000; ++round) {
        auto now = std::exchange(toStart, {});
        PutInOrder(now);
        for (auto& c : now) {
            if (!c || !c->on_ || c->started_) continue;
            if (c->rests()) {
                held.push_back(c);
                continue;
            }
            c->started_ = true;
            if (c->Has(Hook::Start)) RunHook(*c, &Component::Start, "Start");
            c->runs_ = c->on_;
        }
    }
    toStart.AddRange(held);
}

void Internals::RunPass(Hook hook) {
    int i = hook == Hook::FixedUpdate ? 0 : hook == Hook::Update ? 1 : 2;
    for (auto& [order, list] : passes[i].lists)
        for (size_t k = 0, n = list.size(); k < n;) {
            // one handler around the whole run; it goes on behind the component that failed
            try {
                for (; k < n; ++k) {
                    Component& c = *list[k];
                    if (!c.runs_ || c.rests()) continue;
                    if (i == 1) c.Update();
                    else if (i == 0) c.FixedUpdate();
                    else c.LateUpdate();
                }
            } catch (const std::exception& e) {
                Component& c = *list[k++];
                LogError(Format("{}.{} of \"{}\": {}", c.type().name,
                                i == 0   ? "FixedUpdate"
                                : i == 1 ? "Update"
                                         : "LateUpdate",
                                c.name(), e.what()));
            }
        }
}

void Internals::DestroyMarked() {
    while (!later.empty() && Time::Due(later.begin()->first, Clock::the().gameTime)) {
        auto o = later.begin()->second;
        later.erase(later.begin());
        Destroy(o);
    }
    // A hook may mark more. The frame of a guest that is held isn't over.
    for (size_t i = 0; i < marked.size(); ++i)
        if (!marked[i].object()->rests()) DestroyNow(Ref(marked[i]));
    std::erase_if(marked, [](auto& o) { return !o || !o->rests(); });
    std::erase_if(later, [](auto& p) { return !p.second; });  // gone before their time
}
void Internals::EndOfFrame() {
    auto& clock = Clock::the();
    DestroyMarked();
    for (auto& [scene, load] : std::exchange(unloads, {})) {
        if (scene) Unload(*scene);
        load->progress = 1;
        load->done = true;
    }
    for (auto& load : std::exchange(loads, {})) {
        load->progress = 0.9f;
        if (!load->allowSwitch || Guest::held()) {  // what a held guest's scene brought would be the app's
            loads.push_back(load);
            continue;
        }
        Guarded("loading the scene " + load->scene, [&] { Switch(*load); });
        load->progress = 1;
        load->done = true;
    }
    if (dead.empty()) return;
    for (auto& p : passes)
        for (auto& [order, list] : p.lists) std::erase_if(list, [](Component* c) { return c->destroyed_; });
    std::erase_if(toStart, [](auto& c) { return !c; });
    std::erase_if(templates, [](auto& t) { return !t; });
    auto keep = std::ranges::find_if(dead, [&](auto& d) { return d.first >= 0 && clock.unscaledTime - d.first < 10; });
    const std::vector gone(std::make_move_iterator(dead.begin()), std::make_move_iterator(keep));  // their destructors may bury more
    dead.erase(dead.begin(), keep);
    for (auto& g : gone)
        if (g.first >= 0) Empty(*g.second.object());
}

void Internals::Clear() {
    UnloadAll(true);
    closed = true;
    keptScene = nullptr;
    ClearAssets();
    for (auto& t : std::exchange(templates, {}))
        if (t) End(*t);
    marked.clear();
    later.clear();
    loads.clear();
    unloads.clear();
    toStart.clear();
    rareListeners.clear();
    EmptyDeadObjects();
    for (auto& p : passes) p.lists.clear();
    while (!dead.empty()) {
        auto gone = std::exchange(dead, {});
    }
    Scene::onLoaded.Clear();
    Scene::onActiveChanged.Clear();
}

// ---- objects -------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> CreateObject(std::string_view name, Ref<Transform> parent) {
    Scene* scene = Internals::SceneFor(parent);
    auto o = New<SceneObject>();
    o->name(std::string(name));
    Internals::Attach(*o, New<Transform>());
    Internals::Place(*o->transform, parent.get(), scene);
    Internals::Refresh(*o);
    return o;
}
void Internals::Attach(SceneObject& o, Ref<Component> c, size_t at) {
    if (auto t = As<Transform>(c)) o.transform = t;
    c->object = Ref(&o);
    c->transform = o.transform;
    o.components_.insert(o.components_.begin() + std::min(at, o.components_.size()), c);
}

bool SceneObject::dying() const {
    for (auto t = transform; t; t = t->parent())
        if (static_cast<const Object&>(*t->object).Object::dying()) return true;
    return Object::dying();
}
Ref<Scene> SceneObject::scene() const { return Ref(scene_); }

void SceneObject::SetActive(bool v) {
    if (v == activeSelf_ || destroyed()) return;
    activeSelf_ = v;
    Internals::Refresh(*this);
}
void Internals::Collect(SceneObject& o, bool active, List<Ref<Component>>& changed) {
    active = active && o.activeSelf_;
    if (o.active_ == active || o.going_) return;  // then nothing below changes either
    o.active_ = active;
    changed.AddRange(o.components_);
    for (auto& c : o.transform->children_) Collect(*c->object, active, changed);
}
void Internals::Refresh(SceneObject& o) {
    Transform* parent = o.transform->parent_;
    List<Ref<Component>> changed;
    const bool within = o.scene_ && (!parent || parent->object->active_);
    if (o.active_ == (within && o.activeSelf_)) return;
    changed.reserve(32);
    Collect(o, within, changed);
    if (parent) parent->ChildrenChanged();
    if (!o.active_) {
        for (auto& c : changed)
            if (!c->object->active_) SwitchOff(*c);
        for (auto& c : changed)
            if (!c->object->active_) {
                EndRoutinesOf(*c);
                if (!c->going_) c->OnHidden();
            }
        return;
    }
    WakeUp(changed);
}
void Internals::WakeUp(List<Ref<Component>>& all) {
    PutInOrder(all);
    for (auto& c : all)
        if (!c->going_ && c->object->active_) WakeUp(*c);  // else an earlier hook switched it off again
}
void Internals::WakeUp(Component& c) {
    if (!c.awake_) {
        c.awake_ = true;
        if (c.Has(Hook::Awake)) RunHook(c, &Component::Awake, "Awake");
    }
    SwitchOn(c);
}

Ref<Component> SceneObject::AddComponent(Class& c) {
    c.Ready();
    if (!c.isComponent) throw Error(Format("{} is no component", c.name ? c.name : "a class that nobody described"));
    if (destroyed()) throw Error("a destroyed object can't get components");
    if (transform && c.Is(classOf<Transform>) && transform->type().Is(c)) return transform;
    Ref<Component> made(static_cast<Component*>(Make(c)));
    if (auto t = As<Transform>(made)) {  // a special transform takes the plain one's place
        auto old = transform;
        if (old) {
            Internals::Replace(*old, *t);
            return made;
        }
    }
    for (auto* k = &c; k; k = k->base)
        if (k->Ready().needs && !GetComponent(*k->needs)) AddComponent(*k->needs);
    Internals::Attach(*this, made);
    if (active_) Internals::WakeUp(*made);
    return made;
}
void Internals::Replace(Transform& old, Transform& with) {
    Ref<Transform> keep(&old), now(&with);
    Copy(with, old);
    SceneObject& o = *old.object;
    auto& siblings = old.parent_ ? old.parent_->children_ : o.scene_ ? o.scene_->roots_ : old.children_;
    for (auto& s : siblings)
        if (s.get() == &old) s = now;
    for (unsigned left = old.followed_; left; left &= left - 1) with.Follow(Transform::Follower(left & -left));
    with.parent_ = old.parent_;
    with.children_ = std::exchange(old.children_, {});
    for (auto& c : with.children_) c->parent_ = &with;
    o.components_.Remove(keep);
    Attach(o, now, 0);
    for (auto& c : o.components_) c->transform = now;
    with.Moved();
    with.Placed(false);
    for (auto& c : with.children_) c->Placed(false);
    Bury(old);
    if (with.parent_) with.parent_->ChildrenChanged();
    if (o.active_) WakeUp(with);
}

Component* SceneObject::Walk(Where where, bool inactiveToo, const Class* c, Matcher match, void (*take)(void*, Component*),
                             void* context) const {
    if (where != Where::Below || inactiveToo || active_ || !scene_)
        for (auto& k : components_) {
            if (k.object()->destroyed() || !(c ? k.get()->type().Is(*c) : match(k.get()) != nullptr)) continue;
            if (!take) return k.get();
            take(context, k.get());
        }
    if (where == Where::Below && transform)
        for (auto& child : transform->children()) {
            if (!inactiveToo && !child->object->activeSelf_) continue;
            if (auto* found = child->object->Walk(where, inactiveToo, c, match, take, context)) return found;
        }
    if (where == Where::Above && transform)
        if (auto up = transform->parent()) return up->object->Walk(where, inactiveToo, c, match, take, context);
    return nullptr;
}
Ref<Component> SceneObject::GetComponent(const Class& c) const { return Ref(Walk(Where::Here, true, &c, nullptr, nullptr, nullptr)); }

void SceneObject::Send(std::string_view method, const Value& argument) {
    for (auto& c : List<Ref<Component>>(components_)) {
        auto* m = c ? c->type().FindMethod(method) : nullptr;
        if (!m || m->isStatic || m->signature->count > 1) continue;
        CallMethod(*c, *m, argument);
    }
}
void SceneObject::SendToAll(std::string_view method, const Value& argument) {
    auto children = transform->children();
    Send(method, argument);
    for (auto& c : children)
        if (c) c->object->SendToAll(method, argument);
}

// Counted among those of its class: in the copy's Awake others may have gone, and a plain transform become a special one.
Ref<Component> SameComponent(const Ref<SceneObject>& copy, const Component& original) {
    auto same = [&](auto& c) { return c->type().Is(original.type()); };
    int place = 0;
    for (auto& c : original.object->components()) {
        if (c.get() == &original) break;
        place += same(c);
    }
    for (auto& c : copy->components())
        if (same(c) && place-- == 0) return c;
    return {};
}

// ---- finding -------------------------------------------------------------------------------------------------------------------

template<class F> static void EachActive(const List<Ref<Transform>>& of, F&& f, bool& done) {
    for (auto& t : of) {
        if (done) return;
        if (!t->object->active()) continue;
        f(t->object, done);
        EachActive(t->children(), f, done);
    }
}
template<class F> static void EachActive(F&& f) {
    bool done = false;
    for (auto& s : scenes) EachActive(s->roots(), f, done);
}

Ref<SceneObject> Find(std::string_view path) {
    bool fromRoot = path.starts_with('/');
    if (fromRoot) path.remove_prefix(1);
    auto first = path.substr(0, path.find('/'));
    auto rest = path.substr(std::min(first.size() + 1, path.size()));
    Ref<SceneObject> found;
    EachActive([&](auto& o, bool& done) {
        if (o->name() != first || (fromRoot && o->transform->parent())) return;
        auto t = rest.empty() ? o->transform : o->transform->Find(rest);
        if (t && t->object->active()) {
            found = t->object;
            done = true;
        }
    });
    return found;
}
Ref<SceneObject> FindByTag(std::string_view tag) {
    Ref<SceneObject> found;
    EachActive([&](auto& o, bool& done) {
        if (o->tag == tag) {
            found = o;
            done = true;
        }
    });
    return found;
}
List<Ref<SceneObject>> FindAllByTag(std::string_view tag) {
    List<Ref<SceneObject>> all;
    EachActive([&](auto& o, bool&) {
        if (o->tag == tag) all.push_back(o);
    });
    return all;
}

static constexpr std::pair<int, std::string_view> layers[] = {  // a static value elsewhere may be a layer's number
    {0, "Default"},         {12, "L12"},   {13, "L13"},     {14, "L14"}, {15, "L15"},     {16, "L16"},
    {20, "Ignore Raycast"}, {21, "Water"}, {22, "Terrain"}, {23, "UI"},  {24, "Snapshot"}};
int LayerByName(std::string_view name) {
    for (auto& [number, n] : layers)
        if (n == name) return number;
    return -1;
}
std::string_view LayerName(int layer) {
    for (auto& [number, name] : layers)
        if (number == layer) return name;
    return "";
}
int LayerMask(std::initializer_list<std::string_view> names) {
    int mask = 0;
    for (auto n : names)
        if (int l = LayerByName(n); l >= 0) mask |= 1 << l;
    return mask;
}

// ---- components ----------------------------------------------------------------------------------------------------------------

static const std::string noName;

Component::Component() = default;
const std::string& Component::name() const { return object.object() ? object.get()->name() : noName; }
void Component::name(std::string v) { object->name(std::move(v)); }
bool Component::dying() const { return Object::dying() || !object || object->dying(); }
bool Component::activeAndEnabled() const { return enabled_ && object && object->active(); }
void Component::enabled(bool v) {
    if (v == enabled_) return;
    enabled_ = v;
    if (v) Internals::SwitchOn(*this);
    else Internals::SwitchOff(*this);
}

}

using namespace engine;

static engine::Class& Given(const engine::Class* c) {  // by a script
    if (!c) throw engine::Error("a class expected, not nil");
    return const_cast<engine::Class&>(*c);
}
static List<Ref<Component>> Only(const engine::Class* c, List<Ref<Component>> all) {
    std::erase_if(all, [&wanted = Given(c)](auto& component) { return !component->type().Is(wanted); });
    return all;
}
static Ref<Component> First(const List<Ref<Component>>& all) { return all.empty() ? nullptr : all[0]; }
// The same of an object and of a component.
#define SEARCHES(o)                                                                                \
    METHOD(GetComponent, [](Ref<Self> self, const Class* c) { return o->GetComponent(Given(c)); }) \
    METHOD(GetComponents, [](Ref<Self> self, const Class* c) { return Only(c, o->components()); }) \
    METHOD(GetComponentsInChildren, [](Ref<Self> self, const Class* c, bool inactiveToo = false) { \
        return Only(c, o->GetComponentsInChildren<Component>(inactiveToo));                        \
    })                                                                                             \
    METHOD(GetComponentInChildren, [](Ref<Self> self, const Class* c, bool inactiveToo = false) {  \
        return First(Only(c, o->GetComponentsInChildren<Component>(inactiveToo)));                 \
    })                                                                                             \
    METHOD(GetComponentInParent, [](Ref<Self> self, const Class* c) { return First(Only(c, o->GetComponentsInParent<Component>())); })
// What holds a scene together is not for scripts to change.
#define LINK(f) ENGINE_TABLE(ENGINE_MEMBER(f, f, offsetof(Self, f), engine::Field::State | engine::Field::Constant))

DESCRIBE(engine::Object) { VIEWS(name, instanceId, destroyed) }
DESCRIBE(engine::Component, Object) {
    LINK(object) LINK(transform) VIEWS(enabled, activeAndEnabled)
    METHODS(Awake, OnEnable, Start, FixedUpdate, Update, LateUpdate, OnDisable, OnDestroy, OnApplicationPause, OnApplicationFocus,
            OnApplicationQuit, StopAllRoutines)
    METHOD(CallLater, [](Ref<Component> self, const std::string& method, float seconds) { self->CallLater(method, seconds); })
    METHOD(CallEvery,
           [](Ref<Component> self, const std::string& method, float first, float interval) { self->CallEvery(method, first, interval); })
    METHOD(CancelCalls, [](Ref<Component> self, const std::string& method) { self->CancelCalls(method); })
    METHOD(CallPending, [](Ref<Component> self, const std::string& method) { return self->CallPending(method); })
    SEARCHES(self->object)
    // Scripts get routines from native operations and hand them to a component to run.
    METHOD(StartRoutine, [](Ref<Component> self, const std::shared_ptr<Routine>& task) {
        return self->StartRoutine(task ? std::move(*task) : Routine());
    })
    METHOD(StopRoutine, [](Ref<Component> self, const RoutineHandle& task) { self->StopRoutine(task); })
}
DESCRIBE(engine::Transform, Component) {
    VIEWS(localPosition, localRotation, localEulerAngles, localScale, position, rotation, eulerAngles, worldScale, right, up, forward,
          parent, root, children, childCount, siblingIndex)
    METHODS(SetPlace, Translate, Rotate, RotateAround, LookAt, TransformPoint, TransformVector, TransformDirection, InverseTransformPoint,
            InverseTransformVector, InverseTransformDirection, SetParent, IsChildOf, SetFirst, SetLast)
    METHOD(Translate, [](Ref<Transform> self, float x, float y, float z, bool worldAxes = false) { self->Translate({x, y, z}, worldAxes); })
    METHOD(Rotate, [](Ref<Transform> self, float x, float y, float z, bool worldAxes = false) { self->Rotate({x, y, z}, worldAxes); })
    METHOD(LookAt, [](Ref<Transform> self, Ref<Transform> target, Vector3 up = Vector3::up) { self->LookAt(target->position(), up); })
    METHOD(GetChild, [](Ref<Transform> self, int i) { return self->child(i); })
    METHOD(Find, [](Ref<Transform> self, const std::string& path) { return self->Find(path); })
}
DESCRIBE(engine::SceneObject, Object) {
    FIELDS(layer, tag)
    LINK(transform)
    VIEWS(activeSelf, active, scene)
    METHODS(SetActive)
    SEARCHES(self)
    METHOD(AddComponent, [](Ref<SceneObject> self, const Class* c) { return self->AddComponent(Given(c)); })
    METHOD(New, [](const std::string& name, Ref<Transform> parent) { return CreateObject(name, parent); })
    METHOD(Copy, [](Ref<SceneObject> original, Ref<Transform> parent) { return Instantiate(original, parent); })
    METHOD(Find, [](const std::string& path) { return engine::Find(path); })
    METHOD(FindByTag, [](const std::string& tag) { return engine::FindByTag(tag); })
    METHOD(FindAllByTag, [](const std::string& tag) { return engine::FindAllByTag(tag); })
    METHOD(Destroy, [](Ref<SceneObject> self, float delay = 0) { engine::Destroy(self, delay); })
    METHOD(KeepAcrossScenes, [](Ref<SceneObject> self) { engine::KeepAcrossScenes(self); })
}
DESCRIBE(engine::Scene, Object) { VIEWS(number, loaded) }
