#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/skinned-sprite.h"

namespace Dravo::Base {
class BaseLoadGameObject_Loader;
}

namespace Dravo::Battle {
using namespace engine;

struct ActingConfig;

constexpr int AllLayers = -1;
using MaterialsByLayer = std::map<int, List<Ref<Material>>>;

// What a card's Reset has to undo.
enum class CardResetting {
    AnimationSpeed = 1,
    CardColor = 2,
    CardDisslove = 4,
    Grayness = 8,
    SortingLayer = 16,
    Selflight = 64,
    SpriteAlpha = 128
};

// A skinned mesh with a cheaper twin.
class CardMeshSimplify : public Component {
public:
    Ref<SkinnedMeshRenderer> skin;
    Ref<Mesh> originalMesh, simplifyMesh;

    void SetMeshSimplify(bool use);
};

// The measures of a character.
class CardConfig : public Component {
public:
    float size = 1;
    Vector3 anchor;
    Vector3 shifaPoint{0, 1, 0};   // where its own skills start
    Vector3 shoujiPoint{0, 1, 0};  // where hits land
    std::string standEffectPath;
    Ref<Transform> centerTrans, topTrans, botTrans;
    float curScale = 1;
    List<Ref<CardMeshSimplify>> cardMeshSimplifys;

    Vector3 Anchor() const;  // these three at the present scale
    Vector3 ShifaPoint() const;
    Vector3 ShoujiPoint() const;
    void SetCurScale(float scale);
    void Awake() override;
};

// Draws one actor. Whatever a skill does to a body goes through it, onto copies of the materials that it owns.
class Card : public Component {
public:
    using Loader = SharedRef<Base::BaseLoadGameObject_Loader>;
    using TransUpdatingHandle = Callback<void()>;

    // Gathers the renderers of a tree.
    struct CollectContext : std::enable_shared_from_this<CollectContext> {
        List<Ref<SkinnedMeshRenderer>> skinnedMesh;
        List<Ref<MeshRenderer>> meshes;
        List<Ref<Component>> allComponents;  // of the last object
        bool processed = false;              // without it nothing is gathered

        void Traverse(const Ref<SceneObject>& go);
        void CollectComponents(const Ref<SceneObject>& go);
    };

    List<Ref<MeshRenderer>> meshes;
    List<Ref<SkinnedMeshRenderer>> skinnedMeshes;
    Ref<CardConfig> config;
    Ref<Animator> animator;
    List<Ref<Component>> combiners;
    MaterialsByLayer materials;
    Vector3 lightRote{0.5f, 1, -1};  // the scripts' own, like isBattleCard and sortingOffset
    bool isBattleCard = true;
    bool isOffline = false;  // only then does it gather its renderers
    int sortingOffset = 0;
    SharedRef<ActingConfig> actConfig;
    Ref<SceneObject> standEffectObject;
    Loader standEffectObj_Loader;
    Ref<Card> avatar;  // that it stands in for
    int resetFlag = 0;
    bool isSimpleShadow = false, enableShadow = true;
    static std::string simpleShadowRes;
    Ref<SceneObject> simpleShadowObject;
    Loader simpleShadowObj_Loader;
    std::map<Ref<Renderer>, List<Ref<Material>>> sourceMaterials;  // that Reset puts back
    bool isTransDirt = false;
    TransUpdatingHandle TransUpdating;

    void Awake() override;
    void Update() override;
    void OnDestroy() override;
    void Initialize();
    void Clear();
    void Reset();
    void Released();  // before it goes back to a pool
    void MarkResetting(CardResetting flag);

    void SetGrayness(float grayness);
    void SetSpriteSelfLight(float lightness);
    void ResetSelfLight();  // as the model was made
    void SetDissolve(float amount);
    void SetDissolveSeed(Vector4 seed);
    void SetSpriteColor(Color color, int mask);
    void SetSpriteAlpha(float alpha, int mask);
    void EnableKeyword(const std::string& keyword, const std::string& uniform);
    void DisableKeyword(const std::string& keyword, const std::string& uniform);
    void ChangeRenderQueue(int value);
    void SetupTempMaterial(const Ref<Material>& mat);
    void RestoreOriginMaterial();
    void SetSimplifyMesh(bool use);
    List<Ref<Material>> AllMaterials() const;  // of every layer

    void SetupTransform(const Ref<Transform>& space, int order, float deformation);
    // Applied in the next Update; a zero vector leaves position or scale alone.
    void SetDrityPosition(Vector3 position);
    void SetDrityRotation(Quaternion rotation);
    void SetDrityScale(Vector3 scale);
    void SetActorConfigScale();

    Vector3 GetAnchorPoint(const Ref<Transform>& space = {});  // all in the world, whatever the space
    Vector3 GetShifaPoint(const Ref<Transform>& space = {});
    Vector3 GetShoujiPoint(const Ref<Transform>& space = {});
    Vector3 LocalToSpace(Vector3 point, const Ref<Transform>& space, const Ref<Transform>& origin);
    Ref<Transform> GetBonePointByName(const std::string& name);  // an unknown one: none at first, then the card itself
    Ref<Card> GetAvatarCard();

    void EnableSimpleShadow(bool enable);
    void EnableShadow(bool enable);
    void LoadSimpleShadow();
    void UnloadSimpleShadow();
    void LoadStandEffect();
    void UnloadStandEffect();
    void CreateLoader(bool standEffect);
    void DisposeLoader(bool standEffect, bool setNull);

private:
    struct Look {
        Color color;
        float light;
        int queue;
    };

    List<Ref<Renderer>> Renderers() const;
    const List<Ref<Material>>& OwnMaterials(const Ref<Renderer>& renderer) const;
    List<Ref<Material>> MaterialsOn(int mask) const;
    void SetEffect(const char* property, const char* keyword, const char* toggle, float value, CardResetting flag);
    void PutBackSource();

    std::map<std::string, Ref<Transform>> boneCache;
    Vector3 setPos, setSize;
    Quaternion setRote;
    std::map<int, List<Ref<Material>>> OriMatRecord;  // by the renderer's id
    std::map<Ref<Material>, Look> asMade;             // as far as the card changes it
};

// For models of plain colours: turns each colour into a texture, so that the card's tint lies over it instead of replacing it.
// It stands before the card, which remembers how its model was made.
class CardPaint : public Component {
public:
    void Awake() override;
};

// Which templates belong to which hero.
struct CardRelate {
    int heroID = -1;
    std::string heroName;
    Ref<SceneObject> card, config;
};
class CardConfigAssets : public DataAsset {
public:
    List<CardRelate> RelateList;
};

}

// Lets animations tint a character that has no card.
class CardAnimationHelper : public engine::Component {
public:
    engine::Color color;
    engine::Ref<Dravo::Battle::Card> card;
    engine::List<engine::Ref<engine::SkinnedSprite>> sprites;

    void Awake() override;
    void Update() override;
};

// Lets animations fade a card.
class AniAlpha : public engine::Component {
public:
    float alpha = 1;
    engine::Ref<Dravo::Battle::Card> card;

    void Update() override;
};
