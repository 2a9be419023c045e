#pragma once
#include "engine/ui/graphic.h"

// A picture in a circle, whole or as a sector. Only touches within what is drawn count.
class CircleImage : public engine::Graphic, public engine::RaycastFilter {
public:
    enum class RenderType { Simple, Filled };
    enum class FilledType { Radial360 };
    enum class Origin360 { Right, Top, Left, Bottom };

    engine::Ref<engine::Sprite> m_Sprite;
    RenderType m_RenderType = RenderType::Simple;
    FilledType m_FilledType = FilledType::Radial360;
    Origin360 m_Origin360 = Origin360::Right;
    bool m_Clockwise = false;
    float m_FillAmount = 0;
    int segements = 100;  // of the whole rim

    engine::Ref<engine::Sprite> Sprite() const { return m_Sprite; }
    engine::Ref<engine::Texture> mainTexture() override;
    void OnPopulateMesh(engine::VertexBuilder& builder) override;
    bool IsRaycastLocationValid(engine::Vector2 screenPoint, engine::Ref<engine::Camera> eventCamera) override;

private:
    int RayCrossing(float x, float y) const;
    engine::List<engine::Vector3> vertexCache;  // the rim as last drawn
};

// Covers its rectangle but for a hole over another one, which touches go through.
class MaskOut : public engine::Graphic, public engine::RaycastFilter {
public:
    engine::Ref<engine::RectTransform> _target;

    void SetTarget(engine::Ref<engine::RectTransform> target);
    void Update() override { Refresh(); }
    void OnPopulateMesh(engine::VertexBuilder& builder) override;
    bool IsRaycastLocationValid(engine::Vector2 screenPoint, engine::Ref<engine::Camera> eventCamera) override;

private:
    void Refresh();
    engine::Vector3 _targetMin, _targetMax;  // the hole, in this rectangle's space
};

// Only catches touches.
class Touchable : public engine::Text {};

// Slants a text by moving the upper edge of its letters.
class TextPointMove : public engine::MeshEffect {
public:
    float spacing = 0;
    void ModifyMesh(engine::VertexBuilder& builder) override;
};
