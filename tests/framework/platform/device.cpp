// Notch, ROM, keyboard, screenshots and location.
#include "engine/draw/assets/texture.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "framework/platform/CaptureScreenshotMgr.h"
#include "framework/platform/StringPopupAttribute.h"
#include "framework/platform/services/GPS.h"
#include "tests/framework/platform/phone.h"

#include <fstream>

// Builds pretend phones out of scripted Java answers and checks what the platform code makes of
// them: the safe area beside a notch, the ROM's name, the keyboard's height, saved screenshots and
// the state of a location request. Gives links one class to the next, so that a chain of Java
// calls can be followed object by object, with null as the answer to whatever is not described
// further. Such descriptions stay in force within a test, so later steps build on earlier ones and
// their order matters. Several results are cached by the code under test and have to be cleared
// before a new phone is tried.
static void Gives(const std::string& path, const std::string& method, const std::string& objectOf) {
    Java::Describe(objectOf, "*", JavaValue());
    Java::Describe(path, method, JavaValue(JavaObject::New(objectOf)));
}

// The runtime's getprop knows this one property.
static void HasProperty(const std::string& name, const std::string& value) {
    Gives("java.lang.Runtime", "getRuntime", "java.lang.Runtime");
    for (auto* path : {"Process", "java.io.InputStreamReader", "java.io.BufferedReader"}) Java::Describe(path, "*", JavaValue());
    // Each exec decides what the next readLine answers: the value for exactly this getprop
    // command, an empty line for any other. The lambda copies name and value because it runs long
    // after this function has returned.
    Java::Describe("java.lang.Runtime", "exec", [=](auto&, const JavaArguments& a) {
        Java::Describe("java.io.BufferedReader", "readLine", JavaValue(a[0].As<std::string>() == "getprop " + name ? value : ""));
        return JavaObject::New("Process");
    });
}

TEST_F(Phone, ANotchNarrowsTheSafeArea) {
    Screen::SetResolution(1920, 1080);
    Screen::orientation = ScreenOrientation::LandscapeLeft;
    // Clearing hasNotch makes every area() detect the notch anew; otherwise the first answer would
    // stand for all the phones below.
    Run("Notch = CS.com.notch.NotchHelper function area() Notch.hasNotch = nil local r = Notch.GetSafeArea() return r.x, r.width end");
    EXPECT_EQ(Ask("area()"), "0,1920;");
    Gives(activity, "getWindow", "Window");
    Java::Describe(activity, "getDisplayHeight", JavaValue(1000));

    // From the last that is asked to the first; each one keeps the later ones from being asked.
    const std::pair<std::function<void()>, const char*> phones[] = {
        {[&] { Java::Describe("android.util.FtFeature", "isFeatureSupport", JavaValue(true)); }, "isFeatureSupport(32:I)"},
        {[&] { Java::Describe("android.content.pm.PackageManager", "hasSystemFeature", JavaValue(true)); }, "heteromorphism')"},
        {[&] {
             Gives("java.lang.Class", "forName", "Util");
             Gives("Util", "getMethod", "Method");
             Java::Describe("Method", "invoke", JavaValue(true));
         },
         "invoke(Util)"},
        {[&] {
             HasProperty("ro.miui.ui.version.name", "V12");
             // The ROM's name is remembered too, so it is cleared for the new property to be seen.
             Run("CS.Utility.Rom.sName = nil");
             Java::Describe("android.os.SystemProperties", "getInt", JavaValue(1));
         },
         "getInt('ro.miui.notch',0:I)"},
        {[&] {
             Gives("Window", "getDecorView", "View");
             Gives("View", "getRootWindowInsets", "Insets");
             Gives("Window", "getAttributes", "Layout");
             Gives("Insets", "getDisplayCutout", "Cutout");
             Java::Describe("Cutout", "getSafeInsetTop", JavaValue(44));
         },
         "setAttributes(Layout) getSafeInsetTop()"}};
    // The phones add up, and each new one answers earlier in the chain than those before it. In
    // the reverse order the first would hide all the others. The strip is 80 wide each time,
    // leaving 1920 - 80 = 1840, even where the cutout reports 44.
    for (auto& [become, lastAsked] : phones) {
        become();
        EXPECT_EQ(Ask("area()"), "80,1840;") << lastAsked;
        EXPECT_THAT(Calls(), HasSubstr(lastAsked + std::string(" getWindow() setFlags(1024:I,1024:I)")));
    }
    EXPECT_EQ(Ask("Notch.hasNotchScreen()") + Calls(), "true;");
    Screen::orientation = ScreenOrientation::LandscapeRight;
    EXPECT_EQ(Ask("area()"), "0,1840;");
    Java::Describe(activity, "getDisplayHeight", JavaValue(1080));  // the notch is switched off
    EXPECT_EQ(Ask("area()"), "0,1920;");
    EXPECT_EQ(Ask("Notch.hasNotchScreen()"), "false;");
    EXPECT_EQ(TakeLog(), "");

    Throws(activity, "getDisplayHeight");
    Throws("Window", "getAttributes");
    // A display height that cannot be read does not count as a notch switched off: the strip
    // stays, on the right in this orientation, and both failures are only logged.
    EXPECT_EQ(Ask("area()"), "0,1840;");
    EXPECT_THAT(TakeLog(), AllOf(HasSubstr("AndroidP Full screen failed: it"), HasSubstr("===measuredHeight:it")));
}

TEST_F(Phone, TheRomIsDetectedOnceAndNoNameBecomesACommand) {
    HasProperty("ro.vivo.os.version", "9.1");
    Run("Rom = CS.Utility.Rom native.replace(Rom, 'Log', hear)");
    EXPECT_EQ(Ask("Rom.getName(), Rom.getVersion(), Rom.isVivo(), Rom.isMiui()"), "VIVO,9.1,true,false;");
    EXPECT_THAT(Calls(), EndsWith("readLine() close()"));
    // Neither question reaches Java, as the empty Calls() below shows: the ROM is already known,
    // and a name that is no plain property name is refused with a log line and nil.
    EXPECT_THAT(Ask("Rom.is360(), Rom.getProp('a; reboot')"), AllOf(StartsWith("Unable to read prop a; reboot"), EndsWith(";false,nil;")));
    EXPECT_EQ(Calls(), "");
}

TEST_F(Phone, TheKeyboardCoversWhatIsNotVisible) {
    const auto player = Java::Activity().Get<JavaObject>("mPlayer");
    Run(R"lua(function covered(input, factor)
                  local height, info = CS.VirtualKeyboardArea.VirtualKeyboard.GetHeight(input, "dialog", factor)
                  return height, info.error
              end)lua");
    Screen::SetDevice(720, 1600);
    EXPECT_EQ(Ask("covered(false, 1)"), "0,1;");
    Java::Describe(activity, "GetKeyboardHeight", JavaValue(480));
    Run("Notch = CS.com.notch.NotchHelper Notch.Init()");
    // Java's 480 comes back as 720, so the height is scaled and not passed on raw.
    EXPECT_EQ(Ask("Notch.GetKeyboardHeight()"), "720;");
    Screen::SetDevice(1080, 1920);
    Java::Describe("android.graphics.Rect", "height", JavaValue(600));
    // The factor divides the screen's height before the visible part is taken off: 1920 / 2 - 600
    // = 360. A factor of 0 therefore raises an error in the script.
    EXPECT_EQ(Ask("covered(false, 2)"), "360,1;");
    EXPECT_THROW(Ask("covered(false, 0)"), LuaError);
    player.Set("dialog", JavaValue());
    // Without a dialog the height is still given, but with error 4. Once the dialog has a window,
    // its decor adds 50 and makes 410.
    EXPECT_EQ(Ask("covered(true, 2)"), "360,4;");
    Gives("Dialog", "getWindow", "Window");
    Gives("Window", "getDecorView", "Decor");
    Java::Describe("Decor", "getHeight", JavaValue(50));
    player.Set("dialog", JavaObject::New("Dialog"));
    EXPECT_EQ(Ask("covered(true, 2)"), "410,1;");
    Java::Describe(player.className(), "getView", JavaValue());
    EXPECT_EQ(Ask("covered(true, 2)"), "0,2;");
}

TEST_F(Phone, AScreenshotLiesInTheStorageAndIsScanned) {
    Screen::SetResolution(32, 48);
    Run("CS.CaptureImage.CaptureScreenshotMgr.Instance:CaptureScreenshot()");
    RunFor(0.1);
    const auto scan = Java::Calls().Last();
    // Stops the test here if the scan did not come last, because the lines below index into its
    // arguments.
    ASSERT_EQ(scan.method, "scanFile") << TakeLog();
    const auto path = scan.arguments[1].As<List<std::string>>()[0];
    EXPECT_THAT(path, AllOf(StartsWith(StartedWith().storage.string()), ContainsRegex("/Camera/screenshot/[0-9]{14}\\.jpg$")));
    std::ifstream file(path, std::ios::binary);
    const std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
    const auto picture = Texture::Create(1, 1);
    ASSERT_TRUE(picture->LoadImage(bytes));
    // P is the second byte of the PNG signature, so the content is PNG although the name ends in
    // .jpg.
    EXPECT_EQ(bytes[1], 'P');
    EXPECT_EQ(picture->height(), 48);
    EXPECT_EQ(picture->GetPixel(5, 5).a, 1);
}

TEST_F(Phone, ARenderTextureIsCopiedAndTheActiveOneStays) {
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    const auto drawn = RenderTexture::Create(8, 4);
    drawn->Clear(Color::red);
    // Pixel 7, 3 is the far corner of the 8 by 4 texture, so a copy that is too small would show.
    EXPECT_EQ(CaptureImage::CaptureScreenshotMgr::Instance()->DeCompress(drawn)->GetPixel(7, 3), Color::red);
    EXPECT_FALSE(RenderTexture::active);
}

TEST_F(Phone, APopupKeepsOnlyAMethodThatExists) {
    EXPECT_EQ(StringPopupAttribute(classOf<GPS>, "owner", "IsSuc").methodOwnPath, "owner");
    EXPECT_EQ(StringPopupAttribute(classOf<GPS>, "owner", "None").methodOwnPath, "");
    EXPECT_EQ(TakeLog(), "error No Such Method :None for GPS\n");
}

TEST_F(Phone, ScriptsReachTheFrameRateAndTheConfiguration) {
    Run("FPS, config = CS.Utility.FPSUtility, CS.GameConfig.Instance() native.replace(FPS, 'GetMinFps', function() return 9 end)");
    EXPECT_EQ(Ask("FPS.fpsMeasurePeriod, FPS.New():GetMinFps()"), "0.5,9;");
    // A missing key gives back the default that was passed in, and a nil default stays nil.
    EXPECT_EQ(Ask("config:TryGetString('CHANNEL_ID', nil), config:TryGetString('none', nil), config:TryGetString('none', 'a')"),
              "7,nil,a;");
}

TEST_F(Phone, LocatingEndsInAState) {
    struct Service : LocationService {
        bool enabled = true;
        Status now = Status::Initializing;
        bool isEnabledByUser() override { return enabled; }
        void Start(float, float) override { now = Status::Initializing; }
        void Stop() override { now = Status::Stopped; }
        Status status() override { return now; }
        Vector2 lastFix() override { return {3, 4}; }
    };
    using enum LocationService::Status;
    // The disabled case has Running as its status, so it fails if the user's setting is not looked
    // at first.
    const struct {
        bool enabled;
        LocationService::Status then;
        GPS_STATE state;
    } cases[] = {{false, Running, GPS_STATE::NOT_ENABLE_BY_USER},
                 {true, Running, GPS_STATE::SUC},
                 {true, Failed, GPS_STATE::FAIL},
                 {true, Initializing, GPS_STATE::TIMEOUT},
                 {true, Stopped, GPS_STATE::NONE}};
    for (auto& c : cases) {
        const auto service = std::make_shared<Service>();
        LocationService::current = service;
        service->enabled = c.enabled;
        const auto gps = CreateObject("GPS")->AddComponent<GPS>();
        gps->StartGPS();
        // Still waiting after 3.5 seconds and timed out after 2 more, so the time limit lies
        // between 3.5 and 5.5 seconds.
        RunFor(3.5);
        EXPECT_EQ(gps->IsFinished(), !c.enabled);
        if (c.then == Stopped) gps->StopGPS();
        // Set only now because Start puts the status back to Initializing.
        service->now = c.then;
        RunFor(2);
        EXPECT_EQ(gps->m_state, c.state);
        // The fix is {3, 4}; its 4 may show only after success, and any other state gives 0.
        EXPECT_EQ(gps->GetLatLng().y, gps->IsSuc() ? 4 : 0);
    }
}
