#pragma once
#include "engine/math/gradient.h"
#include "minigames/games/aim_duel_arena/varrusk/VarruskLevelEnter.h"

namespace Varrusk {

// Between the scene, the pixels of the screen and what lies on it.
class PositionConvert {
public:
    static Vector3 WorldPointToScreenPoint(Vector3 point) { return Root()->tempMainCamera->WorldToScreenPoint(point); }
    static Vector3 ScreenPointToWorldPoint(Vector3 point) { return Root()->tempMainCamera->ScreenToWorldPoint(point); }
    static Vector2 UIPointToScreenPoint(Vector3 point) { return UiGeometry::WorldToScreenPoint(Root()->tempCamera, point); }
    static Vector3 ScreenPointToUIPoint(Ref<RectTransform> rect, Vector2 point);
    static Vector2 ScreenPointToUILocalPoint(Ref<RectTransform> rect, Vector2 point);
};

// Tips, shells and bullets, to be used again. They end with their level, the pool stays.
class ObjectPool : public Singleton<ObjectPool> {
public:
    static constexpr int maxCount = 128;  // of each name
    std::map<std::string, List<Ref<SceneObject>>> pool;

    Ref<SceneObject> GetObj(Ref<Template> prefab);
    Ref<SceneObject> GetObj(Ref<Template> prefab, Ref<Transform> parent);
    void RecycleObj(Ref<SceneObject> obj);
    void RecycleAllChildren(Ref<SceneObject> parent);
    void Clear() { pool.clear(); }
};

// Colours a text or picture along its width or height.
class UiGradient : public MeshEffect {
public:
    enum class DirType { None, Horizontal, Vertical };
    enum class BlendType { None, Override, Add, Multiply };

    DirType _dir = DirType::Vertical;
    BlendType _blend = BlendType::Override;
    float _offset = 0;
    Gradient _gradient{Color::black, Color::white};

    void ModifyMesh(VertexBuilder& builder) override;
};

}
