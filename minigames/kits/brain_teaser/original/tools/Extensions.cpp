#include "minigames/kits/brain_teaser/original/tools/Extensions.h"
#include "engine/data/text.h"
#include "engine/physics/physics.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {

using Node = TransformExtension::Node;

void TransformExtension::SetLayerRecursively(const Node& t, int layer) {
    t->object->layer = layer;
    for (auto& child : t->children()) SetLayerRecursively(child, layer);
}

Node TransformExtension::BFSVisit(const Node& root, const Visitor& visit) {
    if (auto found = visit(root)) return found;
    for (std::deque<Node> queue{root}; !queue.empty(); queue.pop_front())
        for (auto& child : List(queue.front()->children())) {
            if (auto found = visit(child)) return found;
            queue.push_back(child);
        }
    return {};
}
Node TransformExtension::DFSVisit(const Node& root, const Visitor& visit) {
    if (auto found = visit(root)) return found;
    for (auto& child : List(root->children()))
        if (auto found = DFSVisit(child, visit)) return found;
    return {};
}
Node TransformExtension::FindChild_ByTag(const Node& t, const std::string& tag) {
    return BFSVisit(t, [&](const Node& each) { return each->object->tag == tag ? each : Node(); });
}
Node TransformExtension::Named(const Node& t, const std::string& name, Node (*search)(const Node&, const Visitor&)) {
    auto found = search(t, [&](const Node& each) { return each->name() == name ? each : Node(); });
    if (!found) LogError(Fill("cann't find child transform {0} in {1}", name, t->name()));
    return found;
}

Node TransformExtension::GetChildByName(const Node& t, const std::string& name, bool includeInactive) {
    for (auto& child : t->children()) {
        if (!includeInactive && !IsActive(child)) continue;
        if (child->name() == name) return child;
        if (auto found = GetChildByName(child, name, true)) return found;
    }
    return {};
}

void TransformExtension::GetAllChildren(const Node& parent, List<Node>& all) {
    for (auto& child : parent->children()) {
        all.Add(child);
        GetAllChildren(child, all);
    }
}
void TransformExtension::GetAllChildrenPath(const Node& parent, List<std::string>& paths, const std::string& before) {
    for (auto& child : parent->children()) {
        paths.Add(before + child->name());
        GetAllChildrenPath(child, paths, paths.Last() + "/");
    }
}
void TransformExtension::GetAllChildrenWithPath(const Node& parent, std::map<Node, std::string>& paths, const std::string& before) {
    for (auto& child : parent->children()) {
        paths[child] = before + child->name();
        GetAllChildrenWithPath(child, paths, paths[child] + "/");
    }
}

void TransformExtension::PlayAllParticle(const Node& t) {
    for (auto& effect : t->GetComponentsInChildren<ParticleSystem>(true)) effect->Play();
}
void TransformExtension::SetAllRigidbodyKinematic(const Node& t, bool kinematic) {
    for (auto& body : t->GetComponentsInChildren<RigidBody>(true)) body->isKinematic(kinematic);
}
void TransformExtension::ClearAllTrail(const Node& t) {
    for (auto& trail : t->GetComponentsInChildren<TrailRenderer>(true)) trail->Clear();
}

void AnimatorExtension::ForceCrossFade(const Ref<Animator>& animator, const std::string& name, float share, int layer, float time) {
    animator->Advance(0);
    if (animator->IsInTransition(layer)) {
        animator->Play(animator->NextState(layer).hash, layer);
        animator->Advance(0);
    }
    animator->CrossFade(name, share, layer, time);
}

}
