#include "minigames/kits/shell_b/Assets.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite.h"
#include "engine/ui/canvas.h"
#include "minigames/kits/shell_b/Launch.h"

DESCRIBE(tessaly::DataProxy, engine::Component) { FIELDS(txtData) }
DESCRIBE(tessaly::RecycleParticle, engine::Component) {
    STATE(ps)
    ORDER(1)  // after the effect, which may play at once
}

namespace tessaly {

// ---- templates by name ---------------------------------------------------------------------------------------------------------

Ref<SceneObject> LocalAssetMgr::Child(const std::string& path) const {
    const auto pool = shell_.entry ? shell_.entry->poolGO : nullptr;
    const auto child = pool ? pool->transform->Find(path) : nullptr;
    return child ? child->object : nullptr;
}
Ref<Template> LocalAssetMgr::Found(const std::string& path, const std::string& error) const {
    auto found = Child(path);
    if (!found) LogError(error);
    return found;
}

Ref<Template> LocalAssetMgr::Load_UI(const std::string& name) const { return Found("UI/Win_" + name, "Failed UIPrb_Local from " + name); }
Ref<Template> LocalAssetMgr::Load_Prefab(const std::string& name) const {
    return Found("Prefab/" + name, "Failed Load_Prefab from " + name);
}
Ref<Template> LocalAssetMgr::Load_UIPrefab(const std::string& name) const {
    return Found(shell_.folderOfUI + name, "Failed Load_Prefab from UI/" + name);
}
Ref<Template> LocalAssetMgr::Load_Avatar(const std::string& name) const {
    return Found("Atlas/Avatar/" + name, "Failed Load_UIPrefab from Atlas/Avatar/" + name);
}
Ref<Template> LocalAssetMgr::Load_Anim(const std::string& name) const {
    return Found("Atlas/Anim/" + name, "Failed Load_Anim from Atlas/Anim/" + name);
}

// What the component of a class on that child holds.
template<class T> static auto Held(const Ref<SceneObject>& child, const std::string& error, auto get) {
    const auto holder = child ? child->GetComponent<T>() : nullptr;
    auto held = holder ? get(holder) : nullptr;
    if (!held) LogError(error);
    return held;
}
Ref<Material> LocalAssetMgr::Load_Material(const std::string& name) const {
    return Held<Renderer>(Child(shell_.folderOfMaterials + name), "Failed Load_Material from " + name,
                          [](auto r) { return r->sharedMaterial(); });
}
Ref<Sprite> LocalAssetMgr::Load_UISprite(const std::string& pack, const std::string& name) const {
    return Held<SpriteRenderer>(Child("Art/" + pack + "/" + name), "Load_UISprite: sprite = " + Lower(name) + ", failed!",
                                [](auto r) { return r->sprite; });
}
Ref<AudioClip> LocalAssetMgr::Load_Music(const std::string& name) const {
    return Held<AudioSource>(Child("Sound/" + name), "Failed Load_Music from Sound/" + name, [](auto s) { return s->clip(); });
}
Ref<TextAsset> LocalAssetMgr::Load_Text(const std::string& name) const {
    return Held<DataProxy>(Child("Data/" + name), "Failed Load_Text from Data/" + name, [](auto d) { return d->txtData; });
}

void LocalAssetMgr::Load_RefData(const std::string& name, std::function<void(Ref<TextAsset>)> callback) const {
    if (!shell_.refData.empty() && shell_.entry)
        return shell_.entry->loader(Fill(shell_.refData, name), [callback](Ref<Object> asset) { callback(As<TextAsset>(asset)); });
    LogError("Failed Load_RefData from refdata/" + name);
    callback(nullptr);
}

// ---- copies of them ------------------------------------------------------------------------------------------------------------

void ObjectPool::Init() { poolTrans = CreateObject("Pool")->transform; }
void ObjectPool::Clear() {
    if (poolTrans) DestroyNow(std::exchange(poolTrans, nullptr)->object);
    poolDic.clear();
    GODic.clear();
}

Ref<SceneObject> ObjectPool::Get(const std::string& path, const std::string& name, Ref<Transform> parentTrans, bool isReset) {
    auto& waiting = poolDic[name + "(Clone)"];
    Ref<SceneObject> o;
    while (!o && !waiting.empty()) o = waiting.Take(0);  // one may have been destroyed meanwhile
    if (o) o->transform->SetParent(parentTrans);
    else {
        auto& original = GODic[name];
        if (!original) original = shell_.assets.Load_Prefab(path.empty() ? name : path + "/" + name);
        if (!original) return {};
        o = Instantiate(original, parentTrans);
        o->name(name + "(Clone)");
    }
    if (isReset) {
        o->transform->localPosition({});
        o->transform->localEulerAngles({});
    }
    o->SetActive(true);
    return o;
}

Ref<SceneObject> ObjectPool::Recycle(Ref<SceneObject> o, bool isResetParent) {
    auto& waiting = poolDic[o->name()];
    if (!waiting.Contains(o)) waiting.Add(o);                            // twice in the list, it would be handed out twice
    if (isResetParent && poolTrans) o->transform->SetParent(poolTrans);  // none: the level is being closed
    o->SetActive(false);
    return o;
}

// ---- effects -------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> ParticleMgr::Get(const std::string& name, Ref<Transform> parent) {
    if (name == "None") return {};
    return shell_.pool.Get("Particles", name, parent ? parent : shell_.pool.PoolTrans(), false);
}
Ref<SceneObject> ParticleMgr::Create(const std::string& name, Ref<Transform> parent, Vector3 position) {
    auto effect = Get(name, parent);
    if (!effect) return {};
    if (parent) effect->transform->localPosition(position);
    else effect->transform->position(position);
    effect->NeedComponent<RecycleParticle>()->Play(shell_);
    return effect;
}
Ref<SceneObject> ParticleMgr::CreateOnScreen(const std::string& name, Vector2 position, Ref<RectTransform> parent) {
    auto effect = Get(name, parent);
    if (!effect) return {};
    As<RectTransform>(effect->transform)->anchoredPosition(position);
    effect->NeedComponent<RecycleParticle>()->Play(shell_);
    return effect;
}

void RecycleParticle::Awake() { ps = GetComponent<ParticleSystem>(); }
void RecycleParticle::OnEnable() {
    if (ps) ps->Stop();  // until it is played
}
void RecycleParticle::Play(Shell& shell) {
    shell_ = &shell;
    if (!ps) return;
    ps->Play();
    // The launcher's own routines survive a Reset, and that what the effect hangs from is hidden.
    shell.launch->StopRoutine(playing);
    playing = shell.launch->StartRoutine(RecycleAfter(Ref(this), ps->duration + ps->startLifetime));
}
Routine RecycleParticle::RecycleAfter(Ref<RecycleParticle> effect, float seconds) {
    co_await Seconds(seconds);
    if (effect) effect->Recycle();
}
void RecycleParticle::Recycle() {
    if (shell_) shell_->pool.Recycle(object, true);
}

}
