#pragma once
#include "engine/draw/sprite.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/component_games/voremulvo/VoRemulvoEnter.h"

// The rock of a level: drawn as outlines, and cut from a texture when the level is first played.
namespace DezoroRevo::VoRemulvo {

// Fills a closed outline, in pixels, with a repeated picture. What lies outside is clear.
struct MyJob {
    int width = 0, height = 0;    // of the result
    int width1 = 0, height1 = 0;  // of the picture
    List<Vector2> array;          // the outline
    List<Color> colors1, colors;  // the picture, the result

    void Execute();
};

// Cuts the sprite of a piece of ground.
class VoRemulvoTestSprite : public TrelmMono {
public:
    struct TextureData {
        int width = 0, height = 0;
        List<Vector2> array;
    };
    Ref<SpriteRenderer> sr;
    Ref<Texture> tex;
    Ref<EdgeCollider2D> col;
    Vector3 offsetPos;  // the middle of the outline

    void DrawSprite();
    TextureData GetPixelArray(const List<Vector2>& outline);
    Ref<Texture> DrawTexture(Ref<Texture> tex2d, const List<Vector2>& outline);
    Ref<Texture> DrawTextureQuick(const List<Vector2>& outline, const List<Color>& colors);
    List<Color> GetTexPixels() { return DrawTexture(tex, col->points())->GetPixels(); }
    static bool InPolygon(int x, int y, const List<Vector2>& outline);
    static Color GetColor(const List<Color>& colors, int width, int height, int x, int y);
    static Ref<Sprite> SwitchTexture(Ref<Texture> texture);
};

// A piece of solid ground. Bombs and lightning destroy it.
class VoRemulvoGround : public TrelmMono {
public:
    Ref<EdgeCollider2D> edgeCol;     // how it was drawn
    Ref<PolygonCollider2D> polyCol;  // what is solid

    void BeDestory();
    void CreatSprite();
    void Start() override;
};

// Keeps the ground of one level from try to try.
class SceneGroundMgr : public TrelmMonoSingleton {
public:
    Ref<Transform> groundGroup;
    int levelIndex = 0;
};

}
