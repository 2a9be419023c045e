#pragma once
#include "engine/core/object.h"

// Drawing is off until somebody wants to see something; no graphics context exists before that.
namespace engine {

class Material;
class RenderTexture;
class Texture;

enum class Pictures {
    None,       // the default: a headless run needs no graphics card and pays nothing
    OffScreen,  // each frame is drawn into memory
    Window,
};

bool ShowPictures(Pictures kind);  // false, with an error in the log: no graphics here
// The last frame, so many times as wide and high as the screen; draws one off-screen when none was drawn. None: no graphics here.
Ref<Texture> TakePicture(float detail = 1, bool smoothEdges = true);
// The same as PNG, or as JPEG where the path ends so.
bool SavePicture(const std::string& path, int detail = 1);
void CaptureScreenshot(const std::string& path, int detail = 1);  // the same, once this frame is drawn
void DrawFrame();                                                 // the engine's drawing step
// To none: the screen. Only unlit and grey shaders show: with any other effect, in any pass, the picture is copied unchanged.
void Blit(Ref<Texture> from, Ref<RenderTexture> to, Ref<Material> with = {}, int pass = -1);

}
