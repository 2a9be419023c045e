#pragma once
#include "engine/animation/animator.h"
#include "minigames/kits/brain_teaser/original/assets/Pools.h"

// Everyday work on the scene, shortened.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

struct TransformExtension {
    using Node = Ref<Transform>;

    // ---- place ----

    static void SetPositionX(const Node& t, float v) { t->position(With(t->position(), 0, v)); }
    static void SetPositionY(const Node& t, float v) { t->position(With(t->position(), 1, v)); }
    static void SetPositionZ(const Node& t, float v) { t->position(With(t->position(), 2, v)); }
    static void SetLocalPosX(const Node& t, float v) { t->localPosition(With(t->localPosition(), 0, v)); }
    static void SetLocalPosY(const Node& t, float v) { t->localPosition(With(t->localPosition(), 1, v)); }
    static void SetLocalPosZ(const Node& t, float v) { t->localPosition(With(t->localPosition(), 2, v)); }
    static void SetLocalPos(const Node& t, float x, float y, float z) { t->localPosition({x, y, z}); }
    static void SetLocalPositionYAdd(const Node& t, float more) { SetLocalPosY(t, t->localPosition().y + more); }
    static void SetLocalRotX(const Node& t, float v) { t->localEulerAngles(With(t->localEulerAngles(), 0, v)); }
    static void SetLocalRotY(const Node& t, float v) { t->localEulerAngles(With(t->localEulerAngles(), 1, v)); }
    static void SetLocalRotZ(const Node& t, float v) { t->localEulerAngles(With(t->localEulerAngles(), 2, v)); }
    static void SetLocalRot(const Node& t, float x, float y, float z) { t->localEulerAngles({x, y, z}); }
    static void SetLocalScaleX(const Node& t, float v) { t->localScale(With(t->localScale(), 0, v)); }
    static void SetLocalScaleY(const Node& t, float v) { t->localScale(With(t->localScale(), 1, v)); }
    static void SetLocalScaleZ(const Node& t, float v) { t->localScale(With(t->localScale(), 2, v)); }
    static void SetLocalScale(const Node& t, float x, float y, float z) { t->localScale({x, y, z}); }
    static void SetLocalScaleZero(const Node& t) { t->localScale({}); }
    static void ZomeLocalScaleX(const Node& t, float by) { ZomeLocalScale(t, by, 1, 1); }
    static void ZomeLocalScaleY(const Node& t, float by) { ZomeLocalScale(t, 1, by, 1); }
    static void ZomeLocalScaleZ(const Node& t, float by) { ZomeLocalScale(t, 1, 1, by); }
    static void ZomeLocalScale(const Node& t, float x, float y, float z) { t->localScale(t->localScale() * Vector3(x, y, z)); }
    static void ZomeLocalScale(const Node& t, float by) { ZomeLocalScale(t, by, by, by); }
    static void InitTransformLocal(const Node& t) { SetLocal(t, {}, {}, Vector3::one); }
    static void CopyWorldTo(const Node& from, const Node& to) {
        to->SetPlace(from->position(), from->rotation());
        to->localScale(from->localScale());
    }

    // ---- parents: without one a node stays where it is, but for the version that sets all ----

    static void SetParentAndTrans(const Node& child, const Node& parent) {
        if (parent) child->SetParent(parent);
    }
    static void SetParentAndPos(const Node& t, Vector3 v, const Node& parent) {
        SetParentAndTrans(t, parent);
        t->localPosition(v);
    }
    static void SetParentAndRot(const Node& t, Vector3 v, const Node& parent) {
        SetParentAndTrans(t, parent);
        t->localEulerAngles(v);
    }
    static void SetParentAndScale(const Node& t, Vector3 v, const Node& parent) {
        SetParentAndTrans(t, parent);
        t->localScale(v);
    }
    static void SetParentAndTrans(const Node& child, const Node& parent, Vector3 place, Vector3 euler, Vector3 scale) {
        child->SetParent(parent);
        SetLocal(child, place, euler, scale);
    }
    static void SetParentAndReset(const Node& child, const Node& parent) { SetParentAndTrans(child, parent, {}, {}, Vector3::one); }

    // ---- the object and its components ----

    static int GetGOInstanceID(const Node& t) { return t->object->instanceId(); }
    static int GetLayer(const Node& t) { return t->object->layer; }
    static void SetLayerRecursively(const Node& t, int layer);
    static void SetActive(const Node& t, bool on) { t->object->SetActive(on); }
    static bool IsActive(const Node& t) { return t->object->activeSelf(); }
    template<class T> static Ref<T> AddComponent(const Node& t) { return t->object->AddComponent<T>(); }
    template<class T> static Ref<T> AddCompIfNull(const Node& t) { return t->object->NeedComponent<T>(); }
    template<class T> static void RemoveComp(const Node& t) { Destroy(t->GetComponent<T>()); }
    template<class T> static void SetCompEnable(const Node& t, bool on) {
        if (auto component = t->GetComponent<T>()) component->enabled(on);
    }

    // ---- searches ----

    using Visitor = std::function<Node(const Node&)>;              // a node ends the search
    static Node BFSVisit(const Node& root, const Visitor& visit);  // level by level
    static Node DFSVisit(const Node& root, const Visitor& visit);  // each child with all below it
    static Node FindChild_ByTag(const Node& t, const std::string& tag);
    template<class T> static Ref<T> FindComponent(const Node& t, const std::string& path, bool reportError) {
        const Node found = path.empty() ? t : t->Find(path);
        const auto component = found ? found->GetComponent<T>() : Ref<T>();
        if (reportError && !found) LogError("Transform is null, name = " + path);
        else if (reportError && !component) LogError(std::string("Component is null, type = ") + classOf<T>.name);
        return component;
    }
    template<class T> static Ref<T> FindComponent_BFS(const Node& t, const std::string& name) { return Of<T>(Named(t, name, BFSVisit)); }
    template<class T> static Ref<T> FindComponent_DFS(const Node& t, const std::string& name) { return Of<T>(Named(t, name, DFSVisit)); }
    static Node GetChildByName(const Node& t, const std::string& name, bool includeInactive);  // inactive children, not those below them
    static void GetAllChildren(const Node& parent, List<Node>& all);
    static void GetAllChildrenPath(const Node& parent, List<std::string>& paths, const std::string& before = "");
    static void GetAllChildrenWithPath(const Node& parent, std::map<Node, std::string>& paths, const std::string& before = "");
    template<class T> static void GetChildren(const Node& t, bool includeInactive, List<Ref<T>>& all) {  // the deepest first, t last
        if (!includeInactive && !IsActive(t)) return;
        for (auto& child : t->children()) GetChildren<T>(child, includeInactive, all);
        if (auto component = t->GetComponent<T>()) all.Add(component);
    }
    template<class T> static List<Ref<T>> FindComponentsInChildren(const Node& t, bool recursive, bool includeInactive) {
        List<Ref<T>> all;
        if (!recursive) return t->GetComponentsInChildren<T>(includeInactive);  // the layer's order
        GetChildren<T>(t, includeInactive, all);
        return all;
    }
    template<class T> static Ref<T> GetComponentsInParent(const Node& t) { return t ? t->GetComponentInParent<T>() : Ref<T>(); }

    // ---- all below, inactive ones too ----

    static void PlayAllParticle(const Node& t);
    static void SetAllRigidbodyKinematic(const Node& t, bool kinematic);
    static void ClearAllTrail(const Node& t);

private:
    static Vector3 With(Vector3 v, int axis, float to) {
        (axis == 0 ? v.x : axis == 1 ? v.y : v.z) = to;
        return v;
    }
    static void SetLocal(const Node& t, Vector3 place, Vector3 euler, Vector3 scale) {
        t->localPosition(place);
        t->localEulerAngles(euler);
        t->localScale(scale);
    }
    static Node Named(const Node& t, const std::string& name, Node (*search)(const Node&, const Visitor&));
    template<class T> static Ref<T> Of(const Node& t) { return t ? FindComponent<T>(t, "", true) : Ref<T>(); }
};

struct SceneObjectExtension {
    template<class T> static Ref<T> AddCompIfNull(const Ref<SceneObject>& object) { return object->NeedComponent<T>(); }
    template<class T> static void SetCompEnable(const Ref<SceneObject>& object, bool on) {
        TransformExtension::SetCompEnable<T>(object->transform, on);
    }
    static void Recycle(const Ref<SceneObject>& object, bool destroys) {
        auto pools = PrefabPoolManager::Instance();
        destroys ? pools->Destroy(object) : pools->Recycle(object);
    }
};

struct AnimatorExtension {
    // Also while another fade is under way, which is brought to its end.
    static void ForceCrossFade(const Ref<Animator>& animator, const std::string& name, float share, int layer, float time);
};

}
