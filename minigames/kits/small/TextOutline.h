#pragma once
#include "engine/draw/text-mesh.h"

namespace kits {
using namespace engine;

// Outlines a text in the scene with eight copies behind it.
class TextOutline : public Component {
public:
    float pixelSize = 1;
    Color outlineColor = Color::black;
    bool resolutionDependant = false;  // twice as wide on a screen with more pixels than this
    int doubleResolution = 1024;
    Ref<TextMesh> textMesh;
    Ref<Renderer> meshRenderer;
    List<Ref<TextMesh>> copies;

    void Awake() override;
    void LateUpdate() override;
    static Vector3 GetOffset(int i);  // of a copy, on the screen and away from the camera

protected:
    Vector3 reach = Vector3::one;  // times this
};

}
