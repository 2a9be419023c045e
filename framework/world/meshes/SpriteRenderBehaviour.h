#pragma once
#include "engine/draw/sprite.h"
#include "framework/world/EntityManager.h"

// Has the world draw a sprite at its object.
class SpriteRenderBehaviour : public Component {
public:
    enum class DrawModeType { Simple, Tiled };
    enum class SortPointType { Center, Pivot };

    Entity entity;
    Ref<Sprite> sprite;
    Color color;
    bool flipX = false, flipY = false;
    DrawModeType drawMode = DrawModeType::Simple;
    Ref<Material> material;  // only tells its batch from others
    std::string sortingLayer = "Default";
    int orderInLayer = 0;
    float tiledWidth = 0, tiledHeight = 0;
    Vector4 animationSpeed;  // see BatchGroup::PackedSprites

    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

private:
    Ref<EntityManager> entities_;  // that know `entity`: a next world numbers its own
    Ref<Texture> texture_;         // that its batch shows
};
