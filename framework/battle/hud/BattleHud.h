#pragma once
#include "engine/ui/graphic.h"
#include "framework/assets/pools/BattleObjectPool.h"
#include "framework/battle/hud/HudData.h"
#include "framework/battle/stage/BattleComponentHub.h"

namespace Dravo::UI {
class SpriteAssets;
class SpriteSwitcher;
}

namespace Dravo::Battle {

class BattleActorNode;

// What all bars of a stage have in common.
class BattleHudStyle : public DataAsset {
public:
    enum class Direction { Default, Horizontal, Vertical, Fill };  // a bar changes: not at all, its width, height, or filling

    Ref<UI::SpriteAssets> buffIcons;
    float animatHPSpeed = 0.5f;
    float animatSpeed = 0.5f;  // full bars a second
    float fadeSpeed = 0.5f;
    float bossHpAnimSpeed = 0.5f, bossHpAnimMaxTime = 1;  // layers a second, but no longer than so many seconds
    float bossMpAnimSpeed = 0.5f, bossMpAnimMaxTime = 1;
    Ref<Template> buffTemplate;
    Ref<Template> mpEffect;
    Vector3 mpEffectOffset;
    Ref<Template> hpWarningEffect;
    float hpWarningMinLimit = 0.3f;
    Vector3 hpWarningEffectOffset;
    bool enableHpWarningBlink = false;
    float spAnimateMaxLimit = 2;
    Direction direction = Direction::Horizontal;
};

// The panel over an actor's head: HP with a bar that trails behind it, MP, shield, level, faction and buff icons.
class BattleHud : public Component {
public:
    using Direction = BattleHudStyle::Direction;
    using Pooled = GenericObjectPool::Element;
    enum class ShowModel { Unknown, Always, Trigger };  // Trigger: shown only while it blinks
    struct GraphicShowType {
        ShowModel showModel = ShowModel::Unknown;
        Ref<Graphic> graphic;
        Ref<Material> defMaterial, material;  // its own, and the one that blinks
    };
    struct BuffIcon {
        Pooled icon;
        int count = 0;
    };

    // Draws the shield behind the HP bar, or over it from the far end when both are more than a bar.
    struct ImageFillHelp : std::enable_shared_from_this<ImageFillHelp> {
        float animateMaxLimit = 2, horizontalChangeOriginLimit = 1;
        float fillTarget = 0, curFillAmount = 0, fillAmount = 0;
        float animateSpeed = 1;
        Ref<Image> image;

        void SetFillTarget(float target);
        void SetHorizontalChangeOriginLimit(float limit);
        void UpdateFill();
        float UpdateFillAmount(float current, float target, float delta);
    };

    Ref<BattleHudManager> manager;
    SharedRef<BattleHudData> data;  // none: its slot is empty
    Direction directionOverride = Direction::Default;
    float hp_size = 0, mp_size = 0, sp_size = 0;  // where the bars are heading: pixels, or shares of a filled one
    double hp = 0;
    float mp = 0, sp = 0;
    double negativeHp = 0;
    Color negativeHpColor{214 / 255.f, 181 / 255.f, 150 / 255.f};
    Ref<Transform> root;              // of its effects and skill captions
    Ref<Image> hp_bg, hp_di, hp_bar;  // background, trailing bar, bar
    Ref<Image> mp_bg, mp_bar, sp_bg, sp_bar, nHp_bar;
    Ref<Text> level;
    Ref<UI::SpriteSwitcher> Race;
    Ref<BattleActorNode> actorNode;
    Ref<Camera> BattleCamera;
    bool isBoss = false;
    Ref<Transform> buffList;
    std::map<uint32_t, std::map<int, BuffIcon>> buffs;          // by actor and buff
    std::map<int, std::map<std::string, BuffIcon>> buffsArray;  // by buff and icon
    Pooled effect, hpWarningEffect;                             // while MP is full, while HP is low
    bool isHpBlinking = false;
    List<GraphicShowType> hpBlinkGraphics;
    std::map<Ref<Graphic>, GraphicShowType> hpBlinkDefSetting;
    SharedRef<ImageFillHelp> spFillHelp = std::make_shared<ImageFillHelp>();
    bool isSkipResetHud = false;
    Ref<RectTransform> rect;
    float waitHpShowTime = 0.5f;  // before a filled trailing bar moves
    float nHp_size = 0;
    bool isRefresh = true;  // no filled trailing bar is on its way
    Vector3 actorPosition;
    List<std::function<void()>> firstIcons;  // the changes that scripts made while its actor loaded: each play begins with them

    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;
    virtual void Init();
    virtual void ResetHud();
    virtual void AnimateHp(int deltaHp, uint32_t from, uint32_t caster, int dmg);
    virtual void AnimateMp(int deltaMp);
    virtual void AnimateSp(int deltaSp);
    virtual void AnimateNegativeHp(double nHp);
    virtual void SetScale(Vector3 scale);

    void Renew();  // shows its data, or nothing without any
    void SetActorTrans();
    void SetData(SharedRef<BattleHudData> hudData);
    bool HasData();
    void SetIsSkipResetHud(bool skip);
    bool GetIsSkipResetHud();
    Direction direction() const;
    void ResetHudHorizontal();
    void ResetHudVertical();
    void ResetHudFill();
    void ResetSp();
    void ResetNegativeHp();
    void UpdateLevel(int level);
    void UpdateFaction(const std::string& faction);
    void ModifyHp(uint32_t caster, double hp);
    void ModifyMaxHp(uint32_t caster, double maxhp);
    static double Clamp(double value, double min, double max);
    void RefreshMpEffect();
    void RefreshHpEffect();
    void RefreshHPWarningEffect();
    void RefreshHPWarningBlink();
    void UpdateSpActive();
    void UpdateSpFill();
    void UpdateBgFill(Ref<Image> image);
    Routine DelaySetImageFill(Ref<Image> image);
    float MoveTowards(float current, float target, float delta);
    void AnimateWidth(Ref<RectTransform> rect, float fullWidth, float target);
    void AnimateHeight(Ref<RectTransform> rect, float fullHeight, float target);
    void AnimateFill(Ref<Image> image, float target);
    void SetWidth(Ref<RectTransform> rect, float target);
    void SetHeight(Ref<RectTransform> rect, float target);
    void SetBarColor(Color color);
    void SetAlpha(float alpha);
    void NotifyDead();
    void Clear();
    void UpdateHudPosition();

    void AddBuff(Ref<Role> role, int buffID, const std::string& icon);
    void RemoveBuff(uint32_t roleID, int buffID);
    void ClearAllBuff();
    void UpdateBuffGo(Ref<SceneObject> object, const std::string& icon, int count);
    void ResetBuffColor(Pooled icon, Color color);
    void AddBuffArray(Ref<Role> role, int buffID, const std::string& icon);
    void RemoveBuffArray(uint32_t roleID, int buffID, const std::string& icon);
    void ClearAllBuffArray();
    void UpdateBuffGoArray(Ref<SceneObject> object, const std::string& icon, int count);

protected:
    BattleHudStyle& Style() const;
    virtual void TakeHp(uint32_t caster, double newHp);
    virtual void TakeMaxHp(uint32_t caster, double maxhp);

private:
    void Remember(const std::function<void()>& change);
    float SizeFor(float share, const Ref<Image>& background) const;
    void SetSide(const Ref<Image>& bar, Direction side, float size);
    void ResetSides(Direction side);
    void AnimateSide(const Ref<Image>& bar, const Ref<Image>& background, float target);
    void UpdateNegativeBar();
    void AimShield();
    bool HpIsLow() const;
    Pooled ShowEffect(const Ref<Template>& original, PoolType type, Vector3 offset);
    void Blink(const GraphicShowType& entry);
    Pooled NewIcon(const Ref<Role>& role);
};

enum class AreaType { Area_Up, Area_Down };

// Resets, clears and fades all HUDs of a stage together.
class BattleHudManager : public BattleComponent {
public:
    Ref<BattleHudStyle> style;
    List<Ref<BattleHud>> huds;
    std::map<uint32_t, Ref<Transform>> buffListDict;  // by position: where the stage wants buff icons, if not on the HUD
    float alpha = 0;
    float headOffset = 1;
    bool loading = false;  // the actors are on their way

    void Awake() override;
    void LayoutLoaded() override;
    void InitializeAfterLoad() override;
    void Clear() override;
    void Reset() override;
    void NotifyDead(Ref<Role> role) override;
    void NotifyRevive(Ref<Role> role) override;
    void RegisterHud(Ref<BattleHud> hud);
    void SetBarColor(Color color);
    void SetAlpha(float alpha);
    void FadeInBar();
    Routine FadeInBarWork();
    AreaType GetAreaType(Ref<Transform> place);
    float MatchingScreen();  // moves them outwards on a screen that is taller than the layout; gives by how much
};

// For the scripts of the screen where heroes are chosen.
class BattleSelectHeroHud : public Component {
public:
    float headOffset = 1;
};

// Where a point of the world shows within a rectangle on one of that camera's canvases.
std::optional<Vector2> ShownAt(Vector3 world, const Ref<Transform>& rectangle, const Ref<Camera>& camera);

}
