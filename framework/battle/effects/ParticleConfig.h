#pragma once
#include "framework/battle/effects/Flight.h"

namespace Dravo::Battle {

// The older way to place an effect's children: one slot for each purpose, and flights that turn in the screen's plane.
class ParticleConfig : public Component {
public:
    using Node = const Ref<BattleActorNode>&;
    using Effect = const Ref<SceneObject>&;
    enum class EffectTypeFlag {
        Source = 1,
        SourceRow = 2,
        SourceArea = 4,
        Flying = 8,
        Dest = 16,
        DestRow = 32,
        DestArea = 64,
        Center = 128,
        CenterFliped = 256,
        Body = 512
    };
    enum class StretchMode { Stretch_Default, Stretch_XYZ, Stretch_X, Stretch_Y, Stretch_Z, Stretch_None };  // the default is y

    Ref<SceneObject> bodyEffect, sourceEffect, sourceRowEffect, sourceAreaEffect, flyingEffect;
    bool flipFlying = false;
    Ref<SceneObject> destEffect, destRowEffect, destAreaEffect, centerEffect, centerFlipedEffect;
    int cloneFlag = int(EffectTypeFlag::Flying) | int(EffectTypeFlag::Dest);  // shown for every target
    int visibleFlag = 0;                                                      // shown after Reset
    Vector3 sourcePoint, destPoint;                                           // of the flight as it was written
    StretchMode stretch = StretchMode::Stretch_Default;
    bool overrideSourcePoint = false, overrideDestPoint = false, forceDestGround = false;  // the node's own position instead
    Vector3 oriPos, oriScale;                                                              // of the flying effect
    Quaternion oriQuat;
    Matrix4 oriWorld2LocalMat;

    void Awake() override;
    void Update() override;
    void Reset();
    void Initialize(bool isMain, Node node);
    void Tweak(Node source, Node dest);

    void CombineVisibleFlag(Effect obj, EffectTypeFlag flag);
    void ResetVisible(Effect obj, EffectTypeFlag flag);
    void ResetEffect(Effect go);
    void ResetFlyingEffect(Effect go);
    void ResetTransform(const std::string& effectName, Effect go);
    void ActiveEffect(Effect go, int flag);
    void UpdateEffect(Effect go, Vector3 pos);
    Vector3 GetShifaPosClamped(Node node);
    Vector3 GetShoujiPosClamped(Node node);
    Vector3 GetRowPosClamped(Node node);
    Vector3 GetAreaPosClamped(Node node);
    Vector3 GetCenterPosClamped(Node node);
    void FlipCenterEffect(Node source, Node dest, Vector3 center);
    void StretchFlyingEffect(Vector3 shifaPos, Vector3 shoujiPos);
    void StretchFlyingEffect(Node source, Node dest);
    void DebugEffectPos(const std::string& tag, Effect effect, const std::string& pos);

private:
    std::array<std::pair<Ref<SceneObject>, EffectTypeFlag>, 10> Slots() const;

    std::map<std::string, TransformInfo> effectTransformSet;  // as they were written
    Ref<Transform> bodyTrans;
};

}
