/*
 * Keeps one drawn entity in the world in step with a sprite component. Update packs the sprite's
 * present state into a record, then creates the entity or updates the one it has. OnDisable
 * removes it, and Update calls OnDisable too when the entity can't be kept, so creation and
 * removal meet in the entity field: Null means that the next complete Update makes a new one.
 */
#include "framework/world/meshes/SpriteRenderBehaviour.h"
#include "framework/world/World.h"

DESCRIBE(SpriteRenderBehaviour::DrawModeType) { VALUES(Simple, Tiled) }
DESCRIBE(SpriteRenderBehaviour::SortPointType) { VALUES(Center, Pivot) }
DESCRIBE(SpriteRenderBehaviour, Component) {
    STATE(entity)
    FIELDS(sprite, color, flipX, flipY, drawMode, material, sortingLayer, orderInLayer, tiledWidth, tiledHeight, animationSpeed)
}

void SpriteRenderBehaviour::OnEnable() {
    // Both sizes become the object's scale when tiled, where a zero would flatten the sprite.
    if (tiledWidth == 0) tiledWidth = 1;
    if (tiledHeight == 0) tiledHeight = 1;
}

void SpriteRenderBehaviour::Update() {
    if (!sprite || !sprite->texture || !World::Instance) return OnDisable();
    const Rect rect = sprite->rect, cut = sprite->textureRect();
    const GpuSpriteRenderData record{.color = color,
                                     .flip = {flipX, flipY},
                                     .drawMode = int(drawMode),
                                     .sortingLayerID = SortingLayer(sortingLayer),
                                     .orderInLayer = orderInLayer,
                                     .spriteTextureWidth = sprite->texture->width(),
                                     .spriteTextureHeight = sprite->texture->height(),
                                     .spriteRectWidth = rect.width,
                                     .spriteRectHeight = rect.height,
                                     .spriteRectxMin = rect.x,
                                     .spriteRectyMin = rect.y,
                                     .spritePixelsPerUnit = sprite->pixelsPerUnit,
                                     .spritePivot = sprite->pivot,
                                     .tileSize = {tiledWidth, tiledHeight},
                                     .spriteTextureRect = {cut.x, cut.y, cut.width, cut.height},
                                     .animationSpeed = animationSpeed};
    if (drawMode == DrawModeType::Tiled) transform->localScale({tiledWidth, tiledHeight, transform->localScale().z});
    // An entity belongs to the manager that made it and to its texture's batch. When either
    // changes it has to go, and through the old manager, so this comes before the two fields are
    // overwritten.
    if (entities_ != World::Instance->entityManager || texture_ != sprite->texture) OnDisable();
    entities_ = World::Instance->entityManager;
    texture_ = sprite->texture;
    if (entity == Entity::Null) entity = entities_->CreateSpriteEntity(transform, material, sprite->texture, record);
    else entities_->UpdateSpriteMeshEntityData(entity, transform, record);
}

void SpriteRenderBehaviour::OnDisable() {
    // Null until the first complete Update.
    if (entities_) entities_->DestoryEntity(entity);
    entity = Entity::Null;
}
