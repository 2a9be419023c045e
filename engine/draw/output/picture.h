#pragma once
#include "engine/core/object.h"
#include "engine/draw/screen.h"
#include "engine/math/math.h"

// Drawing is off until somebody wants to see something; no graphics context exists before that.
namespace engine {

class Camera;
class Material;
class Renderer;
class RenderTexture;
class Texture;

enum class Pictures {
    None,       // the default: a headless run needs no graphics card and pays nothing
    OffScreen,  // each frame is drawn into memory
    Window,
};

bool ShowPictures(Pictures kind);  // false, with an error in the log: no graphics here
// The last frame, so many times as wide and high as the screen; draws one off-screen when none was drawn. None: no graphics here.
Ref<Texture> TakePicture(float detail = Screen::density, bool smoothEdges = true);
// The same as PNG, or as JPEG where the path ends so; `detail` times as wide and high as the device's own.
bool SavePicture(const std::string& path, int detail = 1);
void CaptureScreenshot(const std::string& path, int detail = 1);  // the same, once this frame is drawn
// For some frames the screen stays as it is: something is being built that nobody should see before it is set up. Not for long, though.
void KeepPicture();
bool PictureIsKept();

// For steps over pictures; without graphics they do nothing. Where a render texture may stand, none is the screen.
const Camera* DrawingCamera();                                                      // inside its hooks and image effects
void ClearPicture(const Ref<RenderTexture>& picture, Color to, bool color = true);  // always its depths
// One mesh of a renderer, as the drawing camera sees it, with this material in place of its own.
void DrawAlone(const Ref<Renderer>& what, const Ref<RenderTexture>& to, const Ref<Material>& with, int subMesh = 0, int pass = -1);
// Through the passes of the material's shader in turn, or through one of them. Of the shaders that the drawing knows by name, unlit
// and grey ones show.
void Blit(Ref<Texture> from, Ref<RenderTexture> to, Ref<Material> with = {}, int pass = -1);

}
