#include "engine/draw/output/picture.h"
#include "engine/core/between-steps.h"
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "engine/device/window.h"
#include "engine/draw/assets/image-file.h"
#include "engine/draw/immediate.h"
#include "engine/draw/output/commands.h"
#include "engine/draw/output/graphics.h"
#include "engine/draw/lighting.h"
#include "engine/draw/screen.h"

namespace engine {

static Pictures shown = Pictures::None;
static std::unique_ptr<Graphics> graphics;
static std::unique_ptr<Graphics> resting;  // between single pictures, as making it costs more than drawing
static bool restingSmooths;
static std::string standing;  // what the last frame showed, if it may stay

bool ShowPictures(Pictures kind) {
    resting = nullptr;
    standing.clear();
    if (kind == shown) return true;
    graphics = nullptr;
    if (shown == Pictures::Window) CloseWindow();
    shown = Pictures::None;
    if (kind == Pictures::None) return true;
    bool window = kind == Pictures::Window;
    if (window && !OpenWindow(App::productName())) return false;
    graphics = Graphics::Create(window);
    if (!graphics) {
        if (window) CloseWindow();
        return false;
    }
    shown = kind;
    return true;
}

// Those that wait for this camera to see their renderer.
static void TellWhatWillBeDrawn(const Camera& camera) {
    const auto listeners = Listeners(Hook::OnWillRenderObject);
    if (listeners.empty()) return;
    const auto planes = camera.FrustumPlanes();
    for (auto& c : listeners) {
        auto r = c ? c->GetComponent<Renderer>() : nullptr;
        if (r && r->activeAndEnabled() && camera.cullingMask >> r->object->layer & 1 && Inside(planes, r->bounds()))
            Guarded(c->name(), [&] { c->OnWillRenderObject(); });
    }
}

static bool DepthsGoOn() {
    return std::ranges::any_of(Camera::allCameras(), [](auto& c) { return c->clearFlags == ClearFlags::Nothing; });
}
static bool HasStepsInBetween(const Camera& camera) {
    return std::ranges::any_of(camera.object->components(), [](auto& c) { return c && c->Has(Hook::OnRenderOpaqueImage); });
}

// Steps over what the camera has drawn, each from one texture into the other, and the last into the camera's picture itself. One that
// draws nothing costs nothing.
static void ChangeImage(const Camera& camera, Hook hook, void (Component::*step)(Ref<RenderTexture>, Ref<RenderTexture>)) {
    List<Ref<Component>> steps;
    for (auto& c : camera.object->components())
        if (c && c->Has(hook) && c->activeAndEnabled()) steps.push_back(c);
    if (steps.empty()) return;
    const auto image = camera.targetTexture ? camera.targetTexture : graphics->ScreenPicture();
    auto from = RenderTexture::GetTemporary(image->width(), image->height()),
         to = RenderTexture::GetTemporary(image->width(), image->height());
    const bool swapped = graphics->Swap(image, from);
    if (!swapped) graphics->Lend(image, from, hook == Hook::OnRenderOpaqueImage || DepthsGoOn());
    bool isBehind = swapped;  // the picture, which a later step or the end brings back
    for (auto& c : steps) {
        if (!c || !c->activeAndEnabled()) continue;  // an earlier one has switched it off
        const bool last = c == steps.back();
        auto& target = last ? image : to;
        graphics->WasDrawn(target);
        Guarded(c->name(), [&] { ((*c).*step)(from, target); });
        if (!graphics->WasDrawn(target)) continue;
        isBehind = !last;
        if (!last) std::swap(from, to);
    }
    if (isBehind && !graphics->Swap(image, from)) graphics->Blit(from, image);
    if (!swapped) graphics->Lend({}, {});  // else it may be that of a camera whose step has drawn this one
    RenderTexture::ReleaseTemporary(from);
    RenderTexture::ReleaseTemporary(to);
}

static bool HasSteps(const Camera& camera) {
    return !CommandList::Of(camera).empty() || std::ranges::any_of(camera.object->components(), [](auto& c) {
        return c && (c->Has(Hook::OnRenderImage) || c->Has(Hook::OnRenderOpaqueImage) || c->Has(Hook::OnPostRender));
    });
}

// Of the renderers on the camera's layers, those inside the planes add what they show.
static void Gather(DrawList& list, const List<Plane>& planes, auto wanted) {
    const auto renderers = Renderer::Active();
    list.items.reserve(renderers.size());
    for (auto& r : renderers) {
        if (!(list.camera.cullingMask >> r->object->layer & 1)) continue;
        if (Bounds bounds = r->bounds(); Inside(planes, bounds) && wanted(*r, bounds)) Guarded(r->name(), [&] { r->Draw(list); });
    }
}

struct Receivers {
    std::optional<Bounds> all;
    bool operator()(const Renderer& r, const Bounds& bounds) {
        if (r.receiveShadows && r.showsMeshes()) all ? all->Encapsulate(bounds) : void(all = bounds);
        return true;
    }
};

// Gives their strength.
static float DrawShadows(const Camera& camera, const Receivers& receivers) {
    const auto shadows = receivers.all ? ShadowBox::Around(camera, *receivers.all) : std::nullopt;
    if (!shadows) return 0;
    DrawList casters(camera);
    Gather(casters, shadows->planes, [](const Renderer& r, const Bounds&) { return r.castShadows && r.showsMeshes(); });
    return graphics->DrawShadows(*shadows, casters) ? shadows->strength : 0;
}

// The shadows of a later camera of the screen. They come before the screen's picture begins: for anything in between, a phone writes
// that to memory and fetches it again.
static struct {
    const Camera* camera = nullptr;
    float strength = 0;
} ahead;

static void DrawShadowsAhead(const Camera& first) {
    for (auto& camera : Camera::allCameras()) {
        if (camera->targetTexture || camera.get() == &first) continue;
        Receivers receivers;
        DrawList none(*camera);
        Gather(none, camera->FrustumPlanes(), [&](const Renderer& r, const Bounds& bounds) {
            receivers(r, bounds);
            return false;
        });
        if (const float strength = DrawShadows(*camera, receivers)) return void(ahead = {camera.get(), strength});
    }
}

static void DrawScene(const Camera& camera, const CanvasBatches& canvases) {
    DrawList list(camera);
    Receivers receivers;
    const auto planes = camera.FrustumPlanes();
    Gather(list, planes, std::ref(receivers));
    AddImmediates(list);
    for (auto& c : canvases)
        if (c->layer < 0 ? c->camera.get() == &camera : camera.cullingMask >> c->layer & 1 && Inside(planes, c->bounds())) list.Add(*c);

    const bool isAhead = ahead.camera == &camera;
    const float shadows = isAhead ? ahead.strength : DrawShadows(camera, receivers);
    if (!shadows && !camera.targetTexture && graphics->screenIsBlank()) DrawShadowsAhead(camera);

    auto ownSky = camera.GetComponent<Skybox>();
    Ref<Material> sky = ownSky && ownSky->enabled() && ownSky->material ? ownSky->material : RenderSettings::skybox;
    if (camera.targetTexture) camera.targetTexture->depthBits = std::max(camera.targetTexture->depthBits, 24);
    graphics->Target(camera.targetTexture, camera.rect);
    Color behind = camera.backgroundColor;
    if (!camera.targetTexture) behind.a = 1;  // copies of the screen aren't see-through
    if (camera.clearFlags != ClearFlags::Nothing) graphics->Clear(camera.clearFlags <= ClearFlags::SolidColor, behind);
    if (camera.clearFlags == ClearFlags::Skybox && sky) graphics->DrawSky(camera, *sky);

    const auto batches = list.Batches();
    const std::span all(batches);
    const auto isSolid = [](auto& batch) { return batch.item->solid(); };
    const size_t solid = size_t(std::ranges::partition_point(all, isSolid) - all.begin());
    auto Draw = [&](auto part) { graphics->Draw(camera, list, part, shadows); };
    const bool inBetween = HasStepsInBetween(camera);
    Draw(inBetween ? all.first(solid) : all);
    graphics->KeepView(camera);
    if (!inBetween) return;
    ChangeImage(camera, Hook::OnRenderOpaqueImage, &Component::OnRenderOpaqueImage);
    graphics->Target(camera.targetTexture, camera.rect);
    Draw(all.subspan(solid));
}

static const Camera* drawingCamera;
static bool drewAhead;  // something that only the next frame may show

static void Draw(Camera& camera, const CanvasBatches& canvases, bool isSeen = true) {
    const auto before = std::exchange(drawingCamera, &camera);
    Guarded("before drawing", [&] { Camera::beforeRender(Ref<Camera>(&camera)); });
    camera.object->Tell(Hook::OnPreRender, [](Component& c) { c.OnPreRender(); });
    TellWhatWillBeDrawn(camera);
    if (graphics && isSeen) DrawScene(camera, canvases);
    for (auto& c : Listeners(Hook::OnRenderObject))
        if (c) Guarded(c->name(), [&] { c->OnRenderObject(); });
    for (auto& commands : CommandList::Of(camera)) commands->Execute();
    if (graphics) ChangeImage(camera, Hook::OnRenderImage, &Component::OnRenderImage);
    camera.object->Tell(Hook::OnPostRender, [](Component& c) { c.OnPostRender(); });
    Guarded("after drawing", [&] { Camera::afterRender(Ref<Camera>(&camera)); });
    if (graphics && camera.targetTexture && !camera.depthTextureMode && !DepthsGoOn()) graphics->ForgetDepths(camera.targetTexture);
    drawingCamera = before;
}

static CanvasBatches Canvases() {
    CanvasBatches canvases;
    if (graphics && PaintCanvases) PaintCanvases(canvases);
    return canvases;
}

void Camera::Render() { Draw(*this, Canvases()); }

static std::vector<std::pair<std::string, int>> captures;
static const AtStage capturing(Stage::EndOfFrame, [] {
    if (Time::framesToPicture()) return;
    for (auto& [path, detail] : std::exchange(captures, {})) SavePicture(path, detail);
});

// All that can be seen, while no camera sees anything new: there is none, or only those of a guest that is held. Else nothing.
static std::string StandingPicture(const CanvasBatches& canvases) {
    std::string all;
    auto Note = [&](const auto& list) { all.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof list[0]); };
    for (auto& camera : Camera::allCameras())
        if (!camera->rests()) return {};
    for (auto& c : canvases) {
        Note(c->vertices);
        Note(c->triangles);
        Note(std::span(c->place.m));
        for (auto& d : c->draws) {
            if (!Guest::held() && (d.material || As<RenderTexture>(d.texture))) return {};  // these change by themselves
            const auto texture = d.texture ? std::array{unsigned(d.texture->instanceId()), d.texture->version} : std::array{0u, 0u};
            Note(texture);
            Note(std::array{d.clip});
            Note(std::array{d.first, d.count, uint32_t(d.mask), uint32_t(d.visible)});
        }
    }
    if (shown == Pictures::Window) {
        Note(std::array{WindowPlace()});
        Note(std::array{WindowEvents()});
    }
    return all + "seen";
}
// False: there is nothing new to show.
static bool DrawFrame() {
    auto canvases = Canvases();
    if (graphics) {
        const std::string before = std::exchange(standing, StandingPicture(canvases));
        if (!standing.empty() && standing == before) {
            graphics->BuildAhead();
            return false;
        }
        auto WantsDepths = [](auto& c) { return !c->targetTexture && (c->depthTextureMode || HasStepsInBetween(*c)); };
        graphics->BeginFrame(DepthsGoOn() || std::ranges::any_of(Camera::allCameras(), WantsDepths));
    }
    auto cameras = Camera::allCameras();
    std::ranges::stable_partition(cameras, [](auto& c) { return bool(c->targetTexture); });
    size_t seen = 0;  // those before it draw what is wiped away, unless somebody takes it from them
    for (size_t i = 0; i < cameras.size(); ++i)
        if (cameras[i]->clearFlags <= ClearFlags::SolidColor && cameras[i]->rect == Rect{0, 0, 1, 1}) seen = i;
    for (size_t i = 0; i < cameras.size(); ++i)
        if (auto& c = cameras[i]; c && c->activeAndEnabled()) Draw(*c, canvases, i >= seen || c->targetTexture || HasSteps(*c));
    ahead = {};
    if (!graphics) return false;
    graphics->Target({});
    for (auto& c : canvases)
        if (c->overlay()) graphics->DrawOver(*c);
    graphics->EndFrame();
    return true;
}

static int kept = 0;
void KeepPicture() { kept = 10; }  // what builds itself step by step is ready by then
bool PictureIsKept() { return kept > 0; }

static const AtStage drawing(Stage::Drawing, [] {
    if (PictureIsKept()) {
        if (graphics) graphics->BuildAhead();
        return;
    }
    const bool inWindow = shown == Pictures::Window;
    if (graphics) graphics->detail = inWindow ? WindowPlace().width / float(Screen::width) : Screen::density;
    if (DrawFrame() && inWindow) {
        graphics->ShowInWindow(WindowPlace());
        PresentWindow();
    }
});
static const AtStage frameEnds(Stage::EndOfFrame, [] { kept = std::max(kept - 1, 0); });  // also those that aren't drawn
static const AtStage stopped(Stage::Stopped, [] {
    kept = 0;
    ShowPictures(Pictures::None);
});

Ref<Texture> TakePicture(float detail, bool smoothEdges) {
    const bool wasShown = graphics != nullptr;
    if (!wasShown) {
        if (std::exchange(restingSmooths, smoothEdges) != smoothEdges) resting = nullptr;
        graphics = resting ? std::move(resting) : Graphics::Create(false);
        if (!graphics) return {};
        if (!smoothEdges) graphics->RoughEdges();
    }
    if (std::exchange(graphics->detail, detail) != detail || !wasShown) {
        auto Draw = [] {
            standing.clear();
            const bool inLateHook = BetweenSteps::Hide();
            BetweenSteps::Show();  // as the cameras have seen it
            DrawFrame();
            if (!inLateHook) BetweenSteps::Hide();
        };
        drewAhead = false;
        Draw();
        if (drewAhead) Draw();
        standing.clear();
    }
    auto picture = Texture::Create(graphics->Detailed(Screen::width), graphics->Detailed(Screen::height));
    picture->pixels = graphics->Read({}, 0, 0, picture->width(), picture->height());
    for (auto& p : picture->pixels) p |= 0xff000000;  // what stands behind the screen doesn't shine through
    if (!wasShown) resting = std::move(graphics);
    return picture;
}

bool SavePicture(const std::string& path, int detail) {
    auto picture = TakePicture(float(detail) * Screen::density);
    return picture && SaveImage(*picture, path);
}

void CaptureScreenshot(const std::string& path, int detail) { captures.emplace_back(path, detail); }

void Texture::ReadPixels(Rect from) {
    auto source = RenderTexture::active;
    int w = std::min(int(from.width), width_), h = std::min(int(from.height), height_);
    if (!graphics || w < 1 || h < 1) return;             // without pictures it stays as it was
    const float detail = source ? 1 : graphics->detail;  // the screen may be drawn with other pixels than it is said to have
    const int across = source ? w : graphics->Detailed(w), up = source ? h : graphics->Detailed(h);
    auto rows = graphics->Read(source, int(from.x * detail), int(from.y * detail), across, up);
    for (int j = 0; j < h; ++j)
        for (int i = 0; i < w; ++i) pixels[size_t(j) * width_ + i] = rows[size_t(j * up / h) * across + i * across / w];
    Apply();
}

// ---- single steps ------------------------------------------------------------------------------------------------------------

const Camera* DrawingCamera() { return drawingCamera; }

void ClearPicture(const Ref<RenderTexture>& picture, Color to, bool color) {
    if (graphics) {
        graphics->Target(picture);
        graphics->Clear(color, to);
    }
}
void RenderTexture::Clear(Color to) { ClearPicture(Ref(this), to); }

void DrawAlone(const Ref<Renderer>& what, const Ref<RenderTexture>& to, const Ref<Material>& with, int subMesh, int pass) {
    if (!graphics || !drawingCamera || !what || !with) return;
    DrawList list(*drawingCamera);
    what->Draw(list);
    std::erase_if(list.items, [&](auto& item) { return item.subMesh != subMesh; });
    for (auto& item : list.items) {
        item.material = with;
        item.queue = with->renderQueue();
        item.block = nullptr;
    }
    if (to) to->depthBits = std::max(to->depthBits, 24);
    graphics->Target(to);
    graphics->Draw(*drawingCamera, list, list.Batches(), 0, pass);
    drewAhead = true;
}

void Blit(Ref<Texture> from, Ref<RenderTexture> to, Ref<Material> with, int pass) {
    if (!graphics) return;
    if (from && from != to) return graphics->Blit(from, to, with, pass);
    auto copy = from ? RenderTexture::GetTemporary(from->width(), from->height())
                     : RenderTexture::GetTemporary(graphics->Detailed(Screen::width), graphics->Detailed(Screen::height));
    if (!from && !to && !graphics->lends()) {
        const auto screen = graphics->ScreenPicture();
        graphics->Lend(screen, copy, DepthsGoOn());
        graphics->Blit(copy, screen, with, pass);
        graphics->Lend({}, {});
    } else {
        graphics->TakeImage(As<RenderTexture>(from), copy);
        graphics->Blit(copy, to, with, pass);
    }
    RenderTexture::ReleaseTemporary(copy);
}

}
