/*
 * Takes a picture of the screen, copies it into a readable texture, saves it under a name made
 * from the time and has Android's media scanner pick it up. CaptureScreenshot only starts the
 * Capture routine, so a caller can't expect the file when the call returns. Instance makes the one
 * component on first use and keeps it in capturer.
 */
#include "framework/platform/CaptureScreenshotMgr.h"

#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/device/java.h"
#include "engine/draw/assets/texture.h"
#include "engine/draw/output/picture.h"

DESCRIBE(CaptureImage::CaptureScreenshotMgr, engine::Component) {
    VIEWS(Instance)
    METHODS(CaptureScreenshot, ScreenshotPath, DeCompress)
}

namespace CaptureImage {

static Ref<CaptureScreenshotMgr> capturer;
static const BeginsAnew theCapturer(capturer);

Ref<CaptureScreenshotMgr> CaptureScreenshotMgr::Instance() {
    const Guest::Aside ofApp;
    if (!capturer) capturer = CreateObject("CaptureScreenshotObj")->AddComponent<CaptureScreenshotMgr>();
    return capturer;
}

void CaptureScreenshotMgr::CaptureScreenshot() {
    REPLACEABLE(CaptureScreenshot);
    Guarded("CaptureScreenshot", [&] { StartRoutine(Capture()); });
}

Routine CaptureScreenshotMgr::Capture() {
    // Goes on waiting through frames that draw nothing, since the picture must come from a drawn
    // one.
    do co_await EndOfFrame();
    while (Time::framesToPicture());
    const auto picture = TakePicture();
    co_await NextFrame();
    if (!picture) co_return;
    const auto path = NewPicture();
    // If saving fails the routine ends here, so the scanner is never sent to a file that doesn't
    // exist.
    if (!DeCompress(picture)->SavePng(path)) co_return;  // a PNG, whatever its name says

    const std::string scanner = "android.media.MediaScannerConnection";
    JavaObject::New(scanner, Java::Activity(), JavaValue());
    // Only the path is given: no MIME types, and no callback to tell when the scan is done.
    JavaClass(scanner).CallStatic("scanFile", Java::Activity(), List<std::string>{path}, JavaValue(), JavaValue());
}

std::string CaptureScreenshotMgr::ScreenshotPath() {
    REPLACEABLE(ScreenshotPath);
#ifdef __ANDROID__
    const std::string root;
#else
    const std::string root = App::persistentPath();  // a desk only says that it is a phone
#endif
    std::string folder;
    if (App::platform() == Platform::Android) folder = root + "/storage/emulated/0/Camera/screenshot/";
    if (App::platform() == Platform::IPhone) folder = App::persistentPath() + "/";
    // On other platforms the folder stays empty, nothing is created, and NewPicture returns a bare
    // file name.
    if (!folder.empty()) std::filesystem::create_directories(folder);
    return folder;
}

std::string CaptureScreenshotMgr::NewPicture(const std::string& ending) {
    return ScreenshotPath() + Date::Now().Text("yyyyMMddhhmmss") + ending;
}

Ref<Texture> CaptureScreenshotMgr::DeCompress(Ref<Texture> source) {
    REPLACEABLE(DeCompress, source);
    const auto copy = Texture::Create(source->width(), source->height());
    if (const auto drawn = As<RenderTexture>(source)) {  // only these have their pixels on the graphics card
        // ReadPixels reads from the active target, so the source takes that place for the moment
        // and the previous one is put back afterwards.
        const auto before = std::exchange(RenderTexture::active, drawn);
        copy->ReadPixels({0, 0, float(copy->width()), float(copy->height())});
        RenderTexture::active = before;
    } else {
        copy->pixels = source->pixels;
    }
    copy->Apply();
    return copy;
}

}
