#ifndef ENGINE_CORE_SCENE_H
#define ENGINE_CORE_SCENE_H
#include "engine/core/component.h"
#include <span>

namespace engine {

// The place of an object and its tree. Children keep their order; it is also the order of drawing UI.
class Transform : public Component {
public:
    ~Transform() override;

    Vector3 localPosition() const { return localPosition_; }
    void localPosition(Vector3 v);
    Quaternion localRotation() const { return localRotation_; }
    void localRotation(Quaternion v);
    Vector3 localEulerAngles() const { return localRotation_.eulerAngles(); }
    void localEulerAngles(Vector3 v) { localRotation(Quaternion::Euler(v)); }
    Vector3 localScale() const { return localScale_; }
    void localScale(Vector3 v);

    Vector3 position() const { return localToWorld().position(); }
    void position(Vector3 v);
    Quaternion rotation() const;
    void rotation(Quaternion v);
    Vector3 eulerAngles() const { return rotation().eulerAngles(); }
    void eulerAngles(Vector3 v) { rotation(Quaternion::Euler(v)); }
    Vector3 worldScale() const;
    Vector3 right() const { return rotation() * Vector3::right; }
    void right(Vector3 v) { rotation(Quaternion::FromToRotation(Vector3::right, v)); }
    Vector3 up() const { return rotation() * Vector3::up; }
    void up(Vector3 v) { rotation(Quaternion::FromToRotation(Vector3::up, v)); }
    Vector3 forward() const { return rotation() * Vector3::forward; }
    void forward(Vector3 v) { rotation(Quaternion::LookRotation(v)); }
    void SetPlace(Vector3 position, Quaternion rotation);  // in the world, both at once

    void Translate(Vector3 by, bool worldAxes = false);
    void Rotate(Vector3 euler, bool worldAxes = false);
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    void LookAt(Vector3 target, Vector3 up = Vector3::up);

    Vector3 TransformPoint(Vector3 p) const { return localToWorld().MultiplyPoint3x4(p); }
    Vector3 TransformVector(Vector3 v) const { return localToWorld().MultiplyVector(v); }
    Vector3 TransformDirection(Vector3 d) const { return rotation() * d; }  // ignores scale
    Vector3 InverseTransformPoint(Vector3 p) const { return worldToLocal().MultiplyPoint3x4(p); }
    Vector3 InverseTransformVector(Vector3 v) const { return worldToLocal().MultiplyVector(v); }
    Vector3 InverseTransformDirection(Vector3 d) const { return rotation().inverse() * d; }
    const Matrix4& localToWorld() const;
    Matrix4 worldToLocal() const;  // where the transform is flat, to 0

    Ref<Transform> parent() const { return Ref<Transform>(parent_); }
    void parent(Ref<Transform> v) { SetParent(v); }
    virtual void SetParent(Ref<Transform> parent, bool keepWorld = true);  // as its last child
    Ref<Transform> root() const;
    bool IsChildOf(Ref<Transform> ancestor) const;  // also of itself
    int childCount() const { return int(children_.size()); }
    Ref<Transform> child(int i) const { return children_[i]; }
    const List<Ref<Transform>>& children() const { return children_; }
    Ref<Transform> Find(std::string_view path) const;  // "Body/Arm" downwards; inactive ones too
    int siblingIndex() const;
    void siblingIndex(int v);
    void SetFirst() { siblingIndex(0); }
    void SetLast() { siblingIndex(1 << 30); }

    // Whoever follows a transform keeps a bit of its own: set whenever the world place may have changed, until taken.
    enum Follower : uint8_t { Game = 1, Physics = 2, Drawing = 4, Layout = 8, Physics2D = 16 };
    bool Changed(Follower f) const { return changed_ & f; }
    static inline uint32_t moves = 0;  // grows with each of these changes
    bool TakeChanged(Follower f);
    // For a follower of many: those that it follows and that may have moved since it last asked, each once, in the order of
    // their moves. A transform is among them right after Follow. The bit of Changed is not touched.
    void Follow(Follower f);
    static List<Ref<Transform>> TakeMoved(Follower f);

protected:
    // A child has come, gone, moved among the others or changed its activity; also of one that doesn't care itself.
    virtual void ChildrenChanged() {
        if (parent_) parent_->ChildrenChanged();
    }
    virtual void Placed(bool /*keepWorld*/) {}  // it has another parent now

private:
    friend struct Internals;
    friend struct BetweenSteps;
    Quaternion ToLocal(Quaternion world) const;  // the local rotation that gives it
    void Moved();
    void MarkMoved();
    void Noticed() const;
    void ListAsMoved();
    Vector3 localPosition_, localScale_{1, 1, 1};
    Quaternion localRotation_;
    Transform* parent_ = nullptr;
    List<Ref<Transform>> children_;
    mutable Matrix4 world_;
    mutable bool stale_ = true;
    mutable bool allMoved_ = false;  // nobody has looked here or below since the last move: the next one needn't tell them
    uint8_t changed_ = 0xff;
    uint8_t followed_ = 0, listedAsMoved_ = 0;  // by which followers
    bool stepped_ = false;                      // its place is smoothed between steps
    bool mayLeap_ = false;                      // in this step
};

class Scene;

// A named node with a transform and components. A template is one that belongs to no scene: it sleeps until it is copied.
class SceneObject : public Object {
public:
    Ref<Transform> transform;
    int layer = 0;  // of this object only, never of its children
    std::string tag;

    bool activeSelf() const { return activeSelf_; }
    bool active() const { return active_; }  // with all its ancestors, in a scene
    void SetActive(bool v);
    bool dying() const override;
    Ref<Scene> scene() const;  // none for templates

    // T may be a component's class, a base of it, or an interface that it implements.
    template<class T> Ref<T> GetComponent() const { return Ref<T>(Search<T>(Where::Here, true)); }
    template<class T> Ref<T> GetComponentInChildren(bool inactiveToo = false) const { return Ref<T>(Search<T>(Where::Below, inactiveToo)); }
    template<class T> Ref<T> GetComponentInParent() const { return Ref<T>(Search<T>(Where::Above, true)); }
    template<class T> List<Ref<T>> GetComponents() const {
        List<Ref<T>> l;
        Search<T>(Where::Here, true, &l);
        return l;
    }
    template<class T> List<Ref<T>> GetComponentsInChildren(bool inactiveToo = false) const {
        List<Ref<T>> l;
        Search<T>(Where::Below, inactiveToo, &l);
        return l;
    }
    template<class T> List<Ref<T>> GetComponentsInParent() const {
        List<Ref<T>> l;
        Search<T>(Where::Above, true, &l);
        return l;
    }
    Ref<Component> GetComponent(const Class& c) const;
    const List<Ref<Component>>& components() const { return components_; }  // the transform first

    template<class T> Ref<T> AddComponent() { return Ref<T>(static_cast<T*>(AddComponent(classOf<T>).get())); }
    Ref<Component> AddComponent(Class& c);  // always another one
    template<class T> Ref<T> NeedComponent() {
        auto c = GetComponent<T>();
        return c ? c : AddComponent<T>();
    }

    // Calls a hook of those of its components that have it and are on. An error ends that call alone.
    template<class F> void Tell(Hook hook, F call) const {
        for (auto& c : List<Ref<Component>>(components_))
            if (c && c->Has(hook) && c->activeAndEnabled()) Guarded(c->name(), [&] { call(*c); });
    }
    // Calls a described method of every component that has it; components without it are skipped.
    void Send(std::string_view method, const Value& argument = {});
    void SendToAll(std::string_view method, const Value& argument = {});  // of the whole subtree

private:
    friend struct Internals;
    enum class Where { Here, Below, Above };
    using Matcher = void* (*)(Component*);
    // The first match, or all of them handed to `take`.
    Component* Walk(Where where, bool inactiveToo, const Class* c, Matcher match, void (*take)(void*, Component*), void* context) const;
    template<class T> T* Search(Where where, bool inactiveToo, List<Ref<T>>* all = nullptr) const;

    bool activeSelf_ = true, active_ = false;
    Scene* scene_ = nullptr;
    List<Ref<Component>> components_;
};

using Template = SceneObject;

// Objects without a parent, in order. Loading another scene takes them away, but for those kept across scenes.
class Scene : public Object {
public:
    const List<Ref<Transform>>& roots() const { return roots_; }
    int number() const { return number_; }
    bool loaded() const { return loaded_; }

    static Ref<Scene> active();  // new objects without a parent join it; the first of them makes one
    static void active(Ref<Scene> v);
    static Ref<Scene> Find(std::string_view name);
    static const List<Ref<Scene>>& all();

    static Event<Ref<Scene>> onLoaded;
    static Event<Ref<Scene>, Ref<Scene>> onActiveChanged;  // the old one, the new one

private:
    friend struct Internals;
    List<Ref<Transform>> roots_;
    int number_ = -1;
    bool loaded_ = false;
};

struct SceneLoad {
    float progress = 0;
    bool done = false, allowSwitch = true;  // without it the load is held back just before its end
    std::string scene;
    bool additive = false;
};
void LoadScene(std::string_view nameOrNumber);  // once the calling code has finished
std::shared_ptr<SceneLoad> LoadSceneAsync(std::string_view nameOrNumber, bool additive = false);
std::shared_ptr<SceneLoad> UnloadSceneAsync(Ref<Scene> scene);
void KeepAcrossScenes(Ref<SceneObject> object);

Ref<SceneObject> CreateObject(std::string_view name, Ref<Transform> parent = {});
// A deep copy: references inside it point to the copy's own parts, all others stay. All Awake and OnEnable have run when
// it returns, Start not yet. Throws Error for none.
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<Transform> parent = {}, bool keepWorld = false);
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Vector3 position, Quaternion rotation, Ref<Transform> parent = {});
template<class T>
requires std::derived_from<T, Component> Ref<T> Instantiate(Ref<T> original, Ref<Transform> parent = {}, bool keepWorld = false);
template<class T>
requires std::derived_from<T, Component> Ref<T> Instantiate(Ref<T> original, Vector3 position, Quaternion rotation,
                                                            Ref<Transform> parent = {});

Ref<SceneObject> Find(std::string_view nameOrPath);  // active ones; a leading "/" insists on a root
Ref<SceneObject> FindByTag(std::string_view tag);
List<Ref<SceneObject>> FindAllByTag(std::string_view tag);
template<class T> Ref<T> FindComponent(bool inactiveToo = false);
template<class T> List<Ref<T>> FindAllComponents(bool inactiveToo = false);
List<Ref<Component>> Listeners(Hook hook);  // those on: only for the hooks of drawing and particles that few have

int LayerByName(std::string_view name);  // -1: unknown
std::string_view LayerName(int layer);
int LayerMask(std::initializer_list<std::string_view> names);

// How many objects of each class live, for finding what a closed level left behind.
std::map<std::string, int> LiveObjects();
void EmptyDeadObjects();  // now, instead of ten seconds after their end

// ---- templates of the above ------------------------------------------------------------------------------------------------

template<class T> T* SceneObject::Search(Where where, bool inactiveToo, List<Ref<T>>* all) const {
    const Class* c = nullptr;
    Matcher match = nullptr;
    if constexpr (std::derived_from<T, Object>) c = &classOf<T>;
    else match = [](Component* k) -> void* { return dynamic_cast<T*>(k); };
    auto take = [](void* list, Component* k) { static_cast<List<Ref<T>>*>(list)->push_back(As<T>(Ref<Component>(k))); };
    Component* found = Walk(where, inactiveToo, c, match, all ? +take : nullptr, all);
    if constexpr (std::derived_from<T, Object>) return static_cast<T*>(found);
    else return dynamic_cast<T*>(found);
}
template<class T> Ref<T> Component::GetComponent() const { return object->GetComponent<T>(); }
template<class T> Ref<T> Component::GetComponentInChildren(bool i) const { return object->GetComponentInChildren<T>(i); }
template<class T> Ref<T> Component::GetComponentInParent() const { return object->GetComponentInParent<T>(); }
template<class T> List<Ref<T>> Component::GetComponents() const { return object->GetComponents<T>(); }
template<class T> List<Ref<T>> Component::GetComponentsInChildren(bool i) const { return object->GetComponentsInChildren<T>(i); }

// The component of `copy` that stands where `original` stands on its own object.
Ref<Component> SameComponent(const Ref<SceneObject>& copy, const Component& original);
template<class T>
requires std::derived_from<T, Component> Ref<T> Instantiate(Ref<T> original, Ref<Transform> parent, bool keepWorld) {
    return Ref<T>(static_cast<T*>(SameComponent(Instantiate(original->object, parent, keepWorld), *original).get()));
}
template<class T>
requires std::derived_from<T, Component> Ref<T> Instantiate(Ref<T> original, Vector3 position, Quaternion rotation, Ref<Transform> parent) {
    return Ref<T>(static_cast<T*>(SameComponent(Instantiate(original->object, position, rotation, parent), *original).get()));
}
template<class T> List<Ref<T>> FindAllComponents(bool inactiveToo) {
    List<Ref<T>> all;
    for (auto& s : Scene::all())
        for (auto& root : s->roots()) all.AddRange(root->object->template GetComponentsInChildren<T>(inactiveToo));
    return all;
}
template<class T> Ref<T> FindComponent(bool inactiveToo) {
    for (auto& s : Scene::all())
        for (auto& root : s->roots())
            if (auto c = root->object->template GetComponentInChildren<T>(inactiveToo)) return c;
    return {};
}

}

#endif
