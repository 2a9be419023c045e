#pragma once
#include "framework/assets/pools/BattleObjectPool.h"
#include "framework/battle/hud/Banners.h"
#include "framework/battle/player/BattleLayout.h"
#include "framework/battle/stage/BattleComponentHub.h"

namespace Dravo::UI {
class SpriteAssets;
}

// What actors say.
namespace Dravo::Battle {

class BattleActorNode;

// How a talking bubble comes and goes, over seconds.
class BattleTalkingBubbleStyle : public DataAsset {
public:
    Curve scale, alpha;
};

// A line over an actor: fits its frame to the text, follows the style's curves and destroys itself.
class BattleTalkingBubble : public Component {
public:
    Ref<BattleTalkingBubbleManager> manager;
    float maxWidth = 200;
    BubbleStyle style{};
    Ref<Image> image;
    Ref<Text> text;

    void Awake() override;
    void Show(const std::string& t);
    Routine Play(std::string content);
    void SetAlpha(float alpha);
    static Color SetAlpha(Color color, float alpha);
    void SetScale(float scale, Vector3 snapshot);
    Vector2 DeterminSize(const std::string& content);
};

// A bubble that the stage has beside a slot, named "anything_slot". Scripts supply its text.
class BattleStaticBubble : public Component {
public:
    Ref<BattleTalkingBubbleManager> manager;
    int bubbleId = 0;
    Ref<Image> image;
    Ref<Text> text;
    bool speaks = false;  // scripts have given it a text

    void Awake() override;
    void Show(const std::optional<std::string>& t);  // none hides it
};

// The templates and pictures of all kinds of bubble.
class BattleTalkingBubbleCollection : public DataAsset {
public:
    List<Ref<BattleTalkingBubble>> bubbles;
    List<Ref<BattleIntroductionBubble>> introductionBubbles;
    List<Ref<Sprite>> camps;
    List<Ref<BattleTalkingBubble>> temp;  // those that fitted last
    Ref<BattleSkillDetailBubble> skillDetail;
    Ref<UI::SpriteAssets> CharImage;
    float ShowDuring = 0.4f;  // of a skill's panel

    void OnLoad() override { OnEnable(); }
    void OnEnable();
    Ref<BattleTalkingBubble> SelectTalkingBubble(BubbleStyle styleFlag, SharedRef<BattleRandom> random);
    Ref<BattleIntroductionBubble> SelectIntroductionBubble(BubbleStyle styleFlag);
    Ref<BattleSkillDetailBubble> GetSkillDetailBubble();
    Ref<Sprite> GetSpriteByCampID(int campID);
    Ref<Sprite> GetCharImageByName(const std::string& name);
};

// The canvas of the bubbles: shows them, and opens an actor's introduction at a tap.
class BattleTalkingBubbleManager : public BattleComponent {
public:
    Ref<BattleTalkingBubbleStyle> style;
    Ref<BattleTalkingBubbleCollection> collection;
    List<Ref<BattleStaticBubble>> staticBubbles;
    List<Ref<BattleTalkingBubble>> dynamicBubbles;
    std::map<Ref<BattleActorNode>, List<Ref<BattleStaticBubble>>> staticBubbleIndex;
    Ref<SceneObject> introductionBubble;
    Ref<BattleActorNode> actorNode;  // whose introduction is open
    bool ignoreClick = false;
    Ref<BattleSkillDetailBubble> skillDetailBubble;
    Ref<BattlePlayer> player;             // set by scripts that want the bubbles of the dead hidden
    GenericObjectPool::Element bubbleGo;  // the open introduction

    void Awake() override;
    void Start() override;
    void OnDisable() override;
    void LayoutLoaded() override;
    void InitializeAfterLoad() override;
    void Clear() override;
    void Reset() override;
    void NotifyDead(Ref<Role> role) override;
    void NotifyBattleBegin() override;
    void NotifyBattleEnd() override;

    void Show(Ref<Template> original, const std::string& text, Vector3 pos);  // a talking bubble
    void Show(Ref<BattleActorNode> node, const std::string& text);
    void Show(Ref<Template> original, SharedRef<BattleBubbleData> data, Vector3 pos, int state,
              const std::string& tipStr);  // an introduction
    void Show(Ref<BattleActorNode> node, int state, const std::string& tipStr);
    void ShowInLocalization(Ref<BattleActorNode> node, int state, const std::string& tipStr);
    void Show(const std::map<std::string, std::string>& strArr);  // a skill's panel: "name", "skill", "desc" and "image"
    void KeepInSight(const Ref<RectTransform>& bubble, const Ref<RectTransform>& frame);
    void DestroyBattleIntroductionBubble();
    void CloseIntroductionOf(const Ref<Role>& role);
    void SetStaticBubbleActive(Ref<BattleActorNode> node, bool active);
    bool OnClick(Vector2 point);

private:
    Ref<RectTransform> InstantiateUI(Ref<Template> original);
    void Place(const Ref<SceneObject>& bubble, Vector3 world);
    void EndTalk();
    Ref<BattleIntroductionBubble> OpenIntroduction() const;
};

}
