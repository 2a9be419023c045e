#pragma once
#include "framework/battle/cards/Card.h"

namespace Dravo::Battle {

class BattleActorManager;
class BattleHud;
class Role;
enum class BubbleStyle;

// A place for one actor's card: in a battle, or in a showcase.
class ActorNodeBase : public Component {
public:
    enum class Flag { UseRayBackground = 1, ManualBound = 2 };
    enum class ActorNodeResetting { HideBg = 1 };

    int resetFlag = 0;
    Flag flags{};
    Ref<Card> card;
    int order = 0;
    Bounds bounds;  // with vb and ib the shape for a hit test
    List<Vector2> vb;
    List<int> ib;
    Ref<Role> role;
    Ref<Card> backgroundCard;
    bool isSimpleShadow = false;  // for the next card

    bool manualBound() const;
    virtual void AttackTrigger(const std::string& animStr, bool loop, const std::string& loopStr);
    virtual void EnableSimpleShadow(bool enable);
    virtual void AttachActor(const Ref<SceneObject>& actor, bool needLoadEffect, bool useMeshSimplify, float deformation);
    virtual void InitAnimatior();
    virtual void DettachActor();
    virtual void Reset();
    virtual void Clear();
    virtual void PlayShowUIEffect(const Ref<SceneObject>& effect);
    void MarkResetting(ActorNodeResetting flag);
    void SetBackground(const Ref<SceneObject>& bg);

protected:
    // Each does nothing without a card.
    static void Trigger(const Ref<Card>& card, const std::string& animStr, bool loop, const std::string& loopStr);
    static void RestAnimator(const Ref<Card>& card);
    static void Release(Ref<Card>& card);
};

// One of the spots of a stage, with its bar and the points that effects aim at.
class BattleActorNode : public ActorNodeBase {
public:
    Ref<BattleActorManager> manager;
    Ref<BattleHud> Hud;
    Ref<SceneObject> Frame;
    Vector3 torward;  // its facing; only the signs count
    BubbleStyle bubbleStyle{};
    float scaleAttenuation = 1;
    int Position = -1;  // in the layout
    Ref<Transform> row, area;

    void AttachActor(const Ref<SceneObject>& actor, bool needLoadEffect, bool useMeshSimplify, float deformation) override;
    void DettachActor() override;
    void Clear() override;
    void SetScale(float scale);
    void NotifyDead();
    void NotifyRevive();
    bool Intersect(Vector2 point);  // never, unless a script says otherwise
    static float sign(Vector2 p1, Vector2 p2, Vector2 p3);
    static bool PointInTriangle(Vector2 pt, Vector2 v1, Vector2 v2, Vector2 v3);

    // In the world; its own position where the stage gives no such point.
    Vector3 rowPoint() const;
    Vector3 areaPoint() const;
    Vector3 centerPoint() const;
};
using ActorNodes = List<Ref<BattleActorNode>>;

}
