#pragma once
#include "engine/animation/director.h"
#include "framework/battle/effects/Flight.h"

namespace Dravo::Battle {

// What one child of an effect's template is for.
struct EffectNode : std::enable_shared_from_this<EffectNode> {
    Ref<SceneObject> m_Effect;
    bool needScale = true;  // it takes the scale of the caster's card
};

// Stands at a point.
struct PointEffectNode : EffectNode {
    enum class RangeType { Point, Row, Team, Center };

    RangeType CreatePoint = RangeType::Point;
    bool forceGround = false;  // at the height of the stage's centre
    bool flipBySide = false;   // turned round for a caster on the far side
    Vector3 oriPos, oriScale;  // as it was written
    Quaternion oriQuat;

    void Init();
};
struct SourceEffectNode : PointEffectNode {
    Vector3 offset;  // from the caster's card, in its scale
    bool PreviewPosition = false;
};
struct DestEffectNode : PointEffectNode {
    bool isMainTarget = false;  // flights aim at it

    bool NeedClone() const;
};

// Follows the caster's card, or a bone of it.
struct BodyEffectNode : EffectNode {
    std::string BoneName = "null";
    bool synAngle = true;
};

// Flies from `sourcePoint` to `destPoint` as written, and is turned and stretched to span the real way.
struct FlyEffectNode : EffectNode {
    enum class StretchMode { Stretch_Default, Stretch_XYZ, Stretch_XZ, Stretch_XY, Stretch_X, Stretch_Y, Stretch_Z, Stretch_None };

    bool NeedClone = true;  // shown for every target
    bool flipFlying = false, forceGround = false;
    StretchMode stretch = StretchMode::Stretch_Z;
    Vector3 sourcePoint, destPoint{0, 0, 5};
    bool overrideY = false;  // it flies level
    bool AutoDest = true, PreviewTrack = false;
    Vector3 oriPos, oriScale;
    Quaternion oriQuat;
    Matrix4 oriWorld2LocalMat;

    void Init();
};

// On the root of an effect: places its children for a caster and a target. A skill makes one copy a target, and those after the
// first hide what is to be seen once. Each use is Reset, Initialize, Tweak.
class SkillEffectConfig : public Component {
public:
    using Node = const Ref<BattleActorNode>&;

    List<SharedRef<BodyEffectNode>> bodyEffects;
    List<SharedRef<SourceEffectNode>> sourceEffects;  // one for all, or one for each target
    List<SharedRef<DestEffectNode>> destEffects;
    List<SharedRef<FlyEffectNode>> flyEffects;
    Ref<TimelineDirector> direcor;

    void Awake() override;
    void LateUpdate() override;
    void Initialize(int index, const Ref<ActorNodeBase>& node);
    void Tweak(const Ref<ActorNodeBase>& uiNode);
    void Tweak(Node source, Node dest, bool follows);  // follows: flights stay stretched between the two
    void Reset();

    Vector3 GetShifaPosClamped(Node node);
    Vector3 GetShoujiPosClamped(Node node);
    Vector3 GetRowPosClamped(Node node);
    Vector3 GetAreaPosClamped(Node node);
    Vector3 GetCenterPosClamped(Node node);
    Ref<Transform> GetBoneTrans(const Ref<ActorNodeBase>& node, const std::string& boneName);
    void SetFlyParam();
    void UpdateBodyEffect();
    void UpdateFlyingEffect(Vector3 shifaPos, Vector3 shoujiPos, const SharedRef<FlyEffectNode>& item);
    void UpdateEffect(const Ref<SceneObject>& go, Vector3 pos);
    void ResetEffect(const Ref<SceneObject>& go);
    void ResetFestEffect(const SharedRef<DestEffectNode>& item);
    void ResetFlyingEffect(const SharedRef<FlyEffectNode>& item);

private:
    Vector3 PointFor(const PointEffectNode& item, Node node, Vector3 own);
    bool FromFarSide() const;
    void Place(const PointEffectNode& item, Vector3 at);
    Vector3 PlaceSource();
    void PlaceDests();

    Ref<ActorNodeBase> baseNode;
    Ref<BattleActorNode> SourceNode, DestNode;
    Vector3 currDestPos;
    bool autoUpdate = false;
    int thisIndex = 0;
    bool IsInit = false;  // placed, and not yet reset
    List<Ref<Transform>> muteList;
    Ref<ActorNodeBase> targetNode;  // that body effects follow
};

}
