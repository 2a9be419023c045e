#include "framework/battle/cards/Card.h"
#include "engine/data/text.h"
#include "engine/math/color.h"
#include "framework/assets/BaseLoadGameObject_Loader.h"
#include "framework/battle/Authoring.h"
#include "framework/battle/cards/ActingConfig.h"
#include "framework/battle/cards/CardUtility.h"
#include "framework/battle/effects/SkillEffectConfig.h"
#include "framework/battle/stage/ActorNode.h"

using namespace engine;

DESCRIBE(Dravo::Battle::CardResetting) {
    VALUES(AnimationSpeed, CardColor, CardDisslove, Grayness, SortingLayer, Selflight, SpriteAlpha)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::CardMeshSimplify, Component) {
    FIELDS(skin, originalMesh, simplifyMesh)
    METHODS(SetMeshSimplify)
}
DESCRIBE(Dravo::Battle::CardConfig, Component) {
    FIELDS(size, anchor, shifaPoint, shoujiPoint, standEffectPath, centerTrans, topTrans, botTrans, curScale, cardMeshSimplifys)
    VIEWS(Anchor, ShifaPoint, ShoujiPoint)
    METHODS(SetCurScale)
}
DESCRIBE(Dravo::Battle::Card::CollectContext) {
    STATE(skinnedMesh, meshes, allComponents, processed)
    METHODS(Traverse, CollectComponents)
}
DESCRIBE(Dravo::Battle::Card, Component) {
    FIELDS(combiners, lightRote, isBattleCard, isOffline, sortingOffset, avatar, isSimpleShadow, enableShadow)
    STATE(meshes, skinnedMeshes, config, animator, materials, actConfig, standEffectObject, standEffectObj_Loader, resetFlag,
          simpleShadowObject, simpleShadowObj_Loader, sourceMaterials, isTransDirt, TransUpdating)
    STATICS(simpleShadowRes)
    METHODS(Initialize, Clear, Reset, Released, MarkResetting, SetGrayness, SetSpriteSelfLight, SetDissolve, SetDissolveSeed,
            SetSpriteColor, SetSpriteAlpha, EnableKeyword, DisableKeyword, ChangeRenderQueue, SetupTempMaterial, RestoreOriginMaterial,
            SetSimplifyMesh)
    METHODS(SetupTransform, SetDrityPosition, SetDrityRotation, SetDrityScale, SetActorConfigScale, GetAnchorPoint, GetShifaPoint,
            GetShoujiPoint, LocalToSpace, GetBonePointByName, GetAvatarCard)
    METHODS(EnableSimpleShadow, EnableShadow, LoadSimpleShadow, UnloadSimpleShadow, LoadStandEffect, UnloadStandEffect, CreateLoader,
            DisposeLoader)
}
DESCRIBE(Dravo::Battle::CardPaint, Component) {}
DESCRIBE(Dravo::Battle::CardRelate) { FIELDS(heroID, heroName, card, config) }
DESCRIBE(Dravo::Battle::CardConfigAssets, DataAsset) { FIELDS(RelateList) }
DESCRIBE(CardAnimationHelper, Component) { FIELDS(color) }
DESCRIBE(AniAlpha, Component) { FIELDS(alpha, card) }

namespace Dravo::Battle {

static const char* const selfLight = "_SelfLightness";

void CardMeshSimplify::SetMeshSimplify(bool use) {
    REPLACEABLE(SetMeshSimplify, use);
    if (!skin) skin = GetComponent<SkinnedMeshRenderer>();
    if (auto mesh = use && simplifyMesh ? simplifyMesh : originalMesh) skin->sharedMesh = mesh;
}

Vector3 CardConfig::Anchor() const {
    REPLACEABLE(Anchor);
    return anchor * curScale;
}

Vector3 CardConfig::ShifaPoint() const {
    REPLACEABLE(ShifaPoint);
    return shifaPoint * curScale;
}

Vector3 CardConfig::ShoujiPoint() const {
    REPLACEABLE(ShoujiPoint);
    return shoujiPoint * curScale;
}

void CardConfig::SetCurScale(float scale) {
    REPLACEABLE(SetCurScale, scale);
    curScale = scale;
}

void CardConfig::Awake() {
    REPLACEABLE(Awake);
    object->NeedComponent<Card>();
}

void CardPaint::Awake() {
    for (auto& renderer : GetComponentsInChildren<MeshRenderer>(true))
        for (auto& material : renderer->materials()) {
            if (!material || material->mainTexture()) continue;
            const std::string color = ColorText(material->color());
            material->mainTexture(Load<Texture>(Format("gradient:#{},#{}", color, color)));
            material->color({1, 1, 1, material->color().a});
        }
}

// ---- a card's life -------------------------------------------------------------------------------------------------------------

std::string Card::simpleShadowRes = "art/maps/battle/template/simpleshadow.prefab";

void Card::CollectContext::Traverse(const Ref<SceneObject>& go) {
    REPLACEABLE(Traverse, go);
    CollectComponents(go);
    for (int i = 0; i < go->transform->childCount(); ++i) Traverse(go->transform->child(i)->object);
}

void Card::CollectContext::CollectComponents(const Ref<SceneObject>& go) {
    REPLACEABLE(CollectComponents, go);
    allComponents = go->components();
    if (!processed || go->name().find("ignoreRenderer") != std::string::npos) return;
    skinnedMesh.AddRange(go->GetComponents<SkinnedMeshRenderer>());
    meshes.AddRange(go->GetComponents<MeshRenderer>());
}

void Card::Awake() {
    REPLACEABLE(Awake);
    Initialize();
}

void Card::OnDestroy() {
    REPLACEABLE(OnDestroy);
    Clear();
}

void Card::Initialize() {
    REPLACEABLE(Initialize);
    config = GetComponent<CardConfig>();
    if (!config) LogWarning(name() + " has no CardConfig.");
    auto found = std::make_shared<CollectContext>();
    found->processed = isOffline;
    found->Traverse(object);
    skinnedMeshes = found->skinnedMesh;
    meshes = found->meshes;
    animator = GetComponentInChildren<Animator>(true);
    materials.clear();
    CardUtility::InstantiateMaterial({meshes.begin(), meshes.end()}, materials);
    CardUtility::InstantiateMaterial({skinnedMeshes.begin(), skinnedMeshes.end()}, materials);
    for (auto& material : AllMaterials()) {  // what it has noted before stays
        const int queue = material->renderQueue();
        const Look look{material->color(), material->GetFloat(selfLight), queue == material->shader()->renderQueue() ? -1 : queue};
        asMade.emplace(material, look);
    }
}

void Card::Clear() {
    REPLACEABLE(Clear);
    for (auto& material : AllMaterials())
        if (material->path.empty()) Destroy(material);  // a preview lists the shared assets
    DisposeLoader(true, true);
    DisposeLoader(false, true);
}

void Card::MarkResetting(CardResetting flag) {
    REPLACEABLE(MarkResetting, flag);
    resetFlag |= int(flag);
}

void Card::Reset() {
    REPLACEABLE(Reset);
    auto marked = [this](CardResetting flag) { return resetFlag & int(flag); };
    if (marked(CardResetting::AnimationSpeed) && animator) animator->speed = 1;
    if (marked(CardResetting::CardColor)) SetSpriteColor(Color::white, AllLayers);
    if (marked(CardResetting::CardDisslove)) SetDissolve(0);
    if (marked(CardResetting::Grayness)) SetGrayness(0);
    PutBackSource();
    isSimpleShadow = false;
    enableShadow = true;
    resetFlag = 0;
}

void Card::PutBackSource() {
    for (auto& [renderer, own] : std::exchange(sourceMaterials, {}))
        if (renderer) renderer->materials(own);
}

void Card::Released() {
    REPLACEABLE(Released);
    PutBackSource();
    RestoreOriginMaterial();
    UnloadStandEffect();
    UnloadSimpleShadow();
    actConfig = nullptr;
    isTransDirt = false;  // or it would jump to its old place in the next battle
    setPos = setSize = {};
    setRote = {};
    ResetSelfLight();  // who dies glowing has no clip left that puts it out
    Reset();
    for (auto& [material, look] : asMade) {
        if (!material) continue;
        material->color(look.color);
        material->renderQueue(look.queue);
    }
}

// ---- materials -----------------------------------------------------------------------------------------------------------------

List<Ref<Material>> Card::AllMaterials() const {
    List<Ref<Material>> all;
    for (auto& [layer, list] : materials) std::ranges::copy_if(list, std::back_inserter(all), [](auto& m) { return bool(m); });
    return all;
}

List<Ref<Renderer>> Card::Renderers() const {
    List<Ref<Renderer>> all(skinnedMeshes.begin(), skinnedMeshes.end());
    all.insert(all.end(), meshes.begin(), meshes.end());
    std::erase(all, nullptr);
    return all;
}

// What a renderer wears when nothing temporary covers it.
const List<Ref<Material>>& Card::OwnMaterials(const Ref<Renderer>& renderer) const {
    if (auto own = OriMatRecord.find(renderer.id()); own != OriMatRecord.end()) return own->second;
    const auto source = sourceMaterials.find(renderer);
    return source == sourceMaterials.end() ? renderer->sharedMaterials : source->second;
}

List<Ref<Material>> Card::MaterialsOn(int mask) const {
    List<Ref<Material>> shown;
    for (auto& renderer : Renderers()) {
        if (!OnLayers(*renderer, mask) || !renderer->sharedMaterial()) continue;
        shown.Add(authoringPreview ? renderer->sharedMaterial() : renderer->material());  // others may wear a temporary one, too
        const auto& own = OwnMaterials(renderer);
        if (!own.empty() && own[0] && own[0] != shown.Last() && asMade.contains(own[0])) shown.Add(own[0]);  // it comes back
    }
    return shown;
}

void Card::SetEffect(const char* property, const char* keyword, const char* toggle, float value, CardResetting flag) {
    for (auto& material : AllMaterials()) material->SetFloat(property, value);
    value > 0 ? EnableKeyword(keyword, toggle) : DisableKeyword(keyword, toggle);
    MarkResetting(flag);
}

void Card::SetGrayness(float grayness) {
    REPLACEABLE(SetGrayness, grayness);
    SetEffect("_Grayness", "GRAY_ON", "_EnableGray", grayness, CardResetting::Grayness);
}

void Card::SetSpriteSelfLight(float lightness) {
    REPLACEABLE(SetSpriteSelfLight, lightness);
    SetEffect(selfLight, "SELF_LIGHT_ON", "_EnableSelfLight", lightness, CardResetting::Selflight);
}

void Card::ResetSelfLight() {
    SetSpriteSelfLight(0);
    for (auto& [material, look] : asMade)
        if (material && look.light > 0) {
            EnableKeyword("SELF_LIGHT_ON", "_EnableSelfLight");  // the others have a light of 0
            material->SetFloat(selfLight, look.light);
        }
}

void Card::SetDissolve(float amount) {
    REPLACEABLE(SetDissolve, amount);
    SetEffect("_SliceAmount", "DISSOLVE_ON", "_EnableDissolve", amount, CardResetting::CardDisslove);
}

void Card::SetDissolveSeed(Vector4 seed) {
    REPLACEABLE(SetDissolveSeed, seed);
    for (auto& material : AllMaterials()) material->SetVector("_BurnSeed", seed);
}

void Card::EnableKeyword(const std::string& keyword, const std::string& uniform) {
    REPLACEABLE(EnableKeyword, keyword, uniform);
    for (auto& material : AllMaterials())
        if (material->HasProperty(uniform)) {
            material->SetFloat(uniform, 1);
            material->EnableKeyword(keyword);
        }
}

void Card::DisableKeyword(const std::string& keyword, const std::string& uniform) {
    REPLACEABLE(DisableKeyword, keyword, uniform);
    for (auto& material : AllMaterials())
        if (material->HasProperty(uniform)) {
            material->SetFloat(uniform, 0);
            material->DisableKeyword(keyword);
        }
}

// A solid surface has no alpha: while it fades, it is drawn among those that have, but hides its back and its insides as before.
static void Tint(Material& material, Color color) {
    const bool fades = color.a < 1, faded = material.color().a < 1;
    const auto shader = material.shader();
    if (!shader->blends() && (fades || faded) && material.renderQueue() == (fades ? shader->renderQueue() : 3000)) {  // its own stays
        material.renderQueue(fades ? 3000 : -1);
        material.SetInt("_ZWrite", 1);
        if (!material.Has("_Cull")) material.SetInt("_Cull", 2);
    }
    material.color(color);
}

void Card::SetSpriteColor(Color color, int mask) {
    REPLACEABLE(SetSpriteColor, color, mask);
    for (auto& material : MaterialsOn(mask)) Tint(*material, color);
}

void Card::SetSpriteAlpha(float alpha, int mask) {
    REPLACEABLE(SetSpriteAlpha, alpha, mask);
    for (auto& material : MaterialsOn(mask)) {
        Color color = material->color();
        color.a = alpha;
        Tint(*material, color);
    }
    MarkResetting(CardResetting::SpriteAlpha);
}

void Card::ChangeRenderQueue(int value) {
    REPLACEABLE(ChangeRenderQueue, value);
    if (materials.contains(object->layer)) CardUtility::ChengeRenderQueue(materials[object->layer], value);
}

void Card::SetupTempMaterial(const Ref<Material>& mat) {
    REPLACEABLE(SetupTempMaterial, mat);
    for (auto& renderer : Renderers()) {
        OriMatRecord.try_emplace(renderer.id(), OwnMaterials(renderer));
        std::ranges::fill(renderer->sharedMaterials, mat);
    }
}

void Card::RestoreOriginMaterial() {
    REPLACEABLE(RestoreOriginMaterial);
    for (auto& renderer : Renderers())
        if (auto own = OriMatRecord.find(renderer.id()); own != OriMatRecord.end() && !own->second.empty())
            renderer->materials(own->second);
}

void Card::SetSimplifyMesh(bool use) {
    REPLACEABLE(SetSimplifyMesh, use);
    for (int i = 0; config && i < config->cardMeshSimplifys.count(); ++i) config->cardMeshSimplifys[i]->SetMeshSimplify(use);
}

// ---- places --------------------------------------------------------------------------------------------------------------------

void Card::SetupTransform(const Ref<Transform>& space, int order, float deformation) {
    REPLACEABLE(SetupTransform, space, order, deformation);
    if (!config) {
        config = GetComponent<CardConfig>();
        LogError("Config is null name:");
    }
    if (!space) LogError("space is null");
    const float scale = (config ? config->size : 1) * deformation;
    if (config) config->SetCurScale(scale);
    transform->SetParent(space, false);
    transform->localPosition({});
    transform->localScale(Vector3::one * scale);
    transform->localRotation({});
}

void Card::SetDrityPosition(Vector3 position) {
    REPLACEABLE(SetDrityPosition, position);
    setPos = position;
    isTransDirt = true;
}

void Card::SetDrityRotation(Quaternion rotation) {
    REPLACEABLE(SetDrityRotation, rotation);
    setRote = rotation;
    isTransDirt = true;
}

void Card::SetDrityScale(Vector3 scale) {
    REPLACEABLE(SetDrityScale, scale);
    setSize = scale;
    isTransDirt = true;
}

void Card::SetActorConfigScale() {
    REPLACEABLE(SetActorConfigScale);
    SetDrityScale(Vector3::one * config->size);
}

void Card::Update() {
    REPLACEABLE(Update);
    if (!isTransDirt) return;
    if (setPos.lengthSquared() > 0) transform->position(setPos);
    transform->localRotation(setRote);
    if (setSize.lengthSquared() > 0) transform->localScale(setSize);
    TransUpdating.Try();
    isTransDirt = false;
}

Vector3 Card::GetAnchorPoint(const Ref<Transform>& space) {
    REPLACEABLE(GetAnchorPoint, space);
    return (config && config->topTrans ? config->topTrans : transform)->position();
}

Vector3 Card::LocalToSpace(Vector3 point, const Ref<Transform>& space, const Ref<Transform>& origin) {
    REPLACEABLE(LocalToSpace, point, space, origin);
    return (origin ? origin : transform)->position() + point;
}

Vector3 Card::GetShifaPoint(const Ref<Transform>& space) {
    REPLACEABLE(GetShifaPoint, space);
    return LocalToSpace(config ? config->ShifaPoint() : Vector3(), space, nullptr);
}

Vector3 Card::GetShoujiPoint(const Ref<Transform>& space) {
    REPLACEABLE(GetShoujiPoint, space);
    auto node = GetComponentInParent<BattleActorNode>();
    return node && config ? LocalToSpace(config->ShoujiPoint(), space, node->transform) : Vector3();
}

Ref<Transform> Card::GetBonePointByName(const std::string& name) {
    REPLACEABLE(GetBonePointByName, name);
    if (boneCache.contains(name)) return boneCache[name];
    const auto bones = GetComponentsInChildren<Transform>(!object->active());  // a hidden card has its bones, too
    auto found = std::ranges::find_if(bones, [&](auto& bone) { return bone->name() == name; });
    if (found == bones.end()) found = std::ranges::find_if(bones, [&](auto& bone) { return bone->name().find(name) != name.npos; });
    if (found != bones.end()) return boneCache[name] = *found;
    LogWarning(Format("获取骨骼失败 >>>> name=[{}] string len=[{}] resual = []", name, ToUtf16(name).size()));
    boneCache[name] = transform;
    return nullptr;
}

Ref<Card> Card::GetAvatarCard() {
    REPLACEABLE(GetAvatarCard);
    List<Ref<Card>> chain{this};
    while (chain.Last()->avatar && !chain.Contains(chain.Last()->avatar)) chain.Add(chain.Last()->avatar);
    return chain.Last();
}

// ---- the shadow and the stand effect -------------------------------------------------------------------------------------------

void Card::CreateLoader(bool standEffect) {
    REPLACEABLE(CreateLoader, standEffect);
    Loader& loader = standEffect ? standEffectObj_Loader : simpleShadowObj_Loader;
    if (loader) loader->Dispose();
    else loader = std::make_shared<Base::BaseLoadGameObject_Loader>();
}

void Card::DisposeLoader(bool standEffect, bool setNull) {
    REPLACEABLE(DisposeLoader, standEffect, setNull);
    if (auto loader = std::exchange(standEffect ? standEffectObj_Loader : simpleShadowObj_Loader, nullptr)) loader->Dispose();
}

void Card::EnableSimpleShadow(bool enable) {
    REPLACEABLE(EnableSimpleShadow, enable);
    isSimpleShadow = enable;
}

void Card::EnableShadow(bool enable) {
    REPLACEABLE(EnableShadow, enable);
    enableShadow = enable;
    if (!isSimpleShadow) return;
    if (simpleShadowObject) simpleShadowObject->SetActive(enable);
    else if (enable) LoadSimpleShadow();
}

void Card::LoadSimpleShadow() {
    REPLACEABLE(LoadSimpleShadow);
    if (simpleShadowObject) UnloadSimpleShadow();
    if (simpleShadowRes.empty()) return;
    CreateLoader(false);
    auto arrived = [card = Ref(this)](Ref<Object> shadow) {
        if (!card) return card->DisposeLoader(false, true);
        if ((card->simpleShadowObject = As<SceneObject>(shadow))) card->simpleShadowObject->SetActive(card->enableShadow);
    };
    if (auto loader = simpleShadowObj_Loader) loader->LoadResource(simpleShadowRes, "", arrived, transform, "CardSimpleShadow", true);
}

// Both also end a load that is still on its way, which would else arrive on a card in the pool.
void Card::UnloadSimpleShadow() {
    REPLACEABLE(UnloadSimpleShadow);
    DisposeLoader(false, true);
    simpleShadowObject = nullptr;
}

void Card::UnloadStandEffect() {
    REPLACEABLE(UnloadStandEffect);
    if (auto effect = standEffectObject ? standEffectObject->GetComponentInParent<SkillEffectConfig>() : nullptr) effect->Reset();
    DisposeLoader(true, true);
    standEffectObject = nullptr;
}

void Card::LoadStandEffect() {
    REPLACEABLE(LoadStandEffect);
    if (standEffectObject || !config || config->standEffectPath.empty()) return;
    CreateLoader(true);
    auto node = GetComponentInParent<ActorNodeBase>();
    if (!node) return DisposeLoader(true, true);
    auto arrived = [card = Ref(this), node](Ref<Object> loaded) {
        auto effect = As<SceneObject>(loaded);
        if (!card || !card->object->activeSelf() || !effect || !node) return card->DisposeLoader(true, true);
        card->standEffectObject = effect;
        effect->SetActive(true);
        node->PlayShowUIEffect(effect);
    };
    if (auto loader = standEffectObj_Loader)
        loader->LoadResource(config->standEffectPath, "", arrived, node->transform, "CardStandEffectPath", true);
}

}

void CardAnimationHelper::Awake() {
    card = GetComponent<Dravo::Battle::Card>();
    if (!card) sprites = GetComponentsInChildren<SkinnedSprite>();
}

void CardAnimationHelper::Update() {
    for (auto& sprite : sprites)
        if (sprite) sprite->color = color;
}

void AniAlpha::Update() {
    if (card) card->SetSpriteAlpha(alpha, Dravo::Battle::AllLayers);
}
