// The small tools of the brain-teaser framework: records and requests, against peers; fingers, behaviours, sums.
#include "engine/animation/animator.h"
#include "engine/draw/assets/texture.h"
#include "engine/draw/lighting.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/kits/brain_teaser/original/Input.h"
#include "minigames/kits/brain_teaser/original/tools/Behaviours.h"
#include "minigames/kits/brain_teaser/original/tools/Extensions.h"
#include "minigames/kits/brain_teaser/original/tools/Requests.h"
#include "minigames/kits/brain_teaser/original/tools/Rpc.h"
#include "minigames/kits/brain_teaser/original/tools/Utilities.h"
#include "tests/minigames/kits/brain_teaser/InstalledApp.h"
#include "generated/brain-teaser.h"

using ToolsTest = InstalledApp;

TEST_F(ToolsTest, RecordsReadAsTheyWereWrittenWhereverTheyAreCut) {
    RPCData first;
    first.SetData(7, "");
    EXPECT_EQ(Hex(first.FullData()), "00020100000007");
    std::string text;
    for (int i = 0; text.size() < 1025; ++i) text += std::to_string(i * i) + ",";
    text.resize(1025);
    for (size_t size : {1, 1024, 1025}) {
        RPCData written;
        written.SetData(300, std::string_view(text).substr(0, size));
        const std::string record = written.FullData();
        EXPECT_EQ(written.MsgType(), size > 1024 ? 5 : 1);
        for (size_t cut = 0; cut <= record.size(); ++cut) {
            RPCData read;
            size_t at = 0;
            for (size_t end : {cut, record.size()})
                while (at < end) {
                    const auto piece = std::string_view(record).substr(at, end - at);
                    at += read.IsHeaderFinished() ? read.AppendBodyData(piece) : read.AppendHeaderData(piece);
                }
            ASSERT_TRUE(read.IsBodyFinished()) << cut;
            ASSERT_EQ(read.Cmd(), 300);
            ASSERT_EQ(read.FullData(), text.substr(0, size));
        }
    }

    // The peer reads ours and answers in kind.
    RPCData ours, theirs;
    ours.SetData(1, text);
    phone.Write("ours", ours.FullData());
    phone.Write("peer.py", R"(
import lz4.block, struct
request, kind, size, command, length = struct.unpack('>HBHHI', open('ours', 'rb').read()[:11])
text = lz4.block.decompress(open('ours', 'rb').read()[11:], uncompressed_size=length)
packed = lz4.block.compress(text[::-1], store_size=False)
open('theirs', 'wb').write(struct.pack('>HBHHI', 9, 6, len(packed) + 4, command + 1, length) + packed)
)");
    EXPECT_EQ(Shell("/usr/bin/python3 peer.py"), "");
    std::string record = Read(phone.path + "/theirs");
    theirs.AppendHeaderData(record);
    theirs.AppendBodyData(record.substr(7));
    EXPECT_EQ(theirs.FullData(), std::string(text.rbegin(), text.rend()));
    EXPECT_EQ(theirs.Cmd(), 2);

    for (std::string length : {std::string("\x7f\xff\xff\xff", 4), std::string("\0\0\x04\x02", 4), std::string("\0\0\x04\0", 4)}) {
        theirs.Reset();
        theirs.AppendHeaderData(record);
        EXPECT_THROW(theirs.AppendBodyData(length + record.substr(11)), Error);
    }
    std::string noise;
    for (int i = 0; i < 70000; ++i) noise += char(Random(256));
    EXPECT_THROW(ours.SetData(1, noise), Error);

    ByteBuffer out;
    out.WriteInt(1);
    out.WriteFloat(1);
    out.WriteString("a");
    out.WriteBytes("bc");
    out.WriteDouble(-2);
    out.WriteLong(-3);
    EXPECT_EQ(Hex(out.ToBytes()).substr(0, 22), "010000003f800000010061");
    ByteBuffer in(out.ToBytes());
    EXPECT_EQ(in.ReadInt(), 1);
    EXPECT_EQ(in.ReadFloat(), 1);
    EXPECT_EQ(in.ReadString(), "a");
    EXPECT_EQ(in.ReadBytes(), "bc");
    EXPECT_EQ(in.ReadDouble(), -2);
    EXPECT_EQ(in.ReadLong(), -3);
    EXPECT_THROW(in.ReadByte(), Error);
    EXPECT_THROW(out.WriteString(noise), Error);
    EXPECT_EQ(Converter::ReadSingleBigEndian(std::string_view("x\x3f\x80\0\0", 5), 1), 1);
}

TEST_F(ToolsTest, RequestsTryEachAddressInTurn) {
    Peer server({"/usr/bin/python3", "tests/minigames/kits/brain_teaser/server.py", "{}"});
    const std::string host = Format("http://127.0.0.1:{}/", server.Number());
    phone.Write("server/x", "");
    Nginx other(phone.path + "/server", "location /echo { return 200 $request_uri; } location /gone { return 410; }");
    auto ask = [&](const HttpData& data) {
        std::optional<HTTPResponse> got;
        std::make_shared<HTTPRequest>(data, [&](const HTTPResponse& response) { got = response; })->Start();
        EXPECT_TRUE(Until([&] { return got.has_value(); }));
        return *got;
    };
    HttpData data(other.Address("gone"));
    data.AddCandidateUrl(other.Address("none"));
    data.retryCount(1);
    EXPECT_EQ(ask(data).error, "error: StatusCode : NotFound");
    EXPECT_EQ(other.Requests("gone"), 2);
    EXPECT_EQ(other.Requests("none"), 2);
    data.AddCandidateUrl(other.Address("echo"));
    data.AddGetData("q", "a b");
    data.AddGetData("r", "é");
    EXPECT_EQ(ask(data).data, "/echo?q=%61%20%62&r=%c3%a9");

    HttpData silent(host + "silent");
    silent.timeout = 1500;
    silent.retryCount(0);
    EXPECT_EQ(ask(silent).error, "error: time out");

    HttpData posted(host + "post");
    posted.method = EHttpMethod::Post;
    posted.AddPostData("gold", 5);
    posted.AddPostData("name", "Ann");
    posted.AddPostData("gold", 6);
    EXPECT_EQ(ask(posted).data, "noted");
    phone.Write("body", server.Line().substr(6));
    EXPECT_EQ(
        Shell("openssl enc -d -aes-256-cbc -a -A -in body -K " + Hex(BRAIN_TEASER_CIPHER_KEY) + " -iv " + Hex(BRAIN_TEASER_CIPHER_VECTOR)),
        R"({"gold":6,"name":"Ann"})");
}

TEST_F(ToolsTest, FingersPinchAndTurn) {
    auto input = InputManager::Instance();
    for (auto& [event, name] : {std::pair(&input->onDown, "down"), {&input->onDownScene, "scene"}, {&input->onUp, "up"}})
        event->Add([name](int finger, InputManager::ClickStatus) { heard.push_back(name + std::to_string(finger)); });
    float wheel = 0, turned = 0;
    input->onWheelEvent.Add([&](float by) { wheel += by; });
    input->onRotateEvent.Add([&](float by) { turned += by; });
    auto touch = [](int finger, TouchPhase phase, Vector2 at) { Input::FeedTouch(finger, phase, at); };
    touch(1, TouchPhase::Began, {500, 500});
    touch(2, TouchPhase::Began, {700, 500});
    Frames(1);
    EXPECT_THAT(Heard(), ElementsAre("down0", "scene0", "down1", "scene1"));
    touch(2, TouchPhase::Moved, {730, 500});
    Frames(1);
    EXPECT_FLOAT_EQ(wheel, 30);
    touch(2, TouchPhase::Moved, {500 + 230 * std::cos(0.1f), 500 + 230 * std::sin(0.1f)});
    Frames(1);
    EXPECT_FLOAT_EQ(turned, 6);
    touch(1, TouchPhase::Canceled, {500, 500});
    touch(2, TouchPhase::Ended, {700, 500});
    Frames(1);
    EXPECT_THAT(Heard(), ElementsAre("up1"));

    // Each finger is on the scene or on the UI by itself, and none stays down while nobody looks.
    Build(R"({"name": "Canvas", "Canvas": {"renderMode": "Overlay"}, "UiRaycaster": {}, "EventSystem": {}, "children": [
        {"name": "Button", "Image": {}, "RectTransform": {"sizeDelta": [200, 200]}}]})");
    input->onDownUI.Add([](int finger, InputManager::ClickStatus) { heard.push_back("ui" + std::to_string(finger)); });
    const Vector2 middle{Screen::width / 2.f, Screen::height / 2.f};
    Frames(1);
    touch(1, TouchPhase::Began, {20, 20});
    touch(2, TouchPhase::Began, middle);
    Frames(1);
    EXPECT_THAT(Heard(), ElementsAre("down0", "scene0", "down1", "ui1"));
    input->enabled(false);
    EXPECT_FALSE(input->ClickMap[0].IsDown || input->ClickMap[1].IsDown);
    input->enabled(true);
    for (auto phase : {TouchPhase::Ended, TouchPhase::Began}) {
        touch(1, phase, {20, 20});
        touch(2, phase, middle);
        Frames(1);
    }
    EXPECT_TRUE(input->ClickMap[0].IsDown && input->ClickMap[1].IsDown);
    input->SetInputEnabled(false);
    EXPECT_FALSE(input->ClickMap[0].IsDown || input->ClickMap[1].IsDown);
    const auto events = FindComponent<EventSystem>();
    EXPECT_FALSE(events->enabled());
    DestroyNow(input);
    EXPECT_TRUE(events->enabled());  // the app's
}

TEST_F(ToolsTest, ItemsScrollInLines) {
    auto scroll = CreateObject("Grid")->AddComponent<ScrollBehaviour>();
    scroll->lines = {{0, 0, 0}, {0, 1, 0}, {0, 2, 0}};
    scroll->itemRenderer = [](int index, Ref<Transform>, bool shown) { heard.push_back(Format("{}{}", shown ? "" : "-", index)); };
    scroll->numItems(10);
    EXPECT_EQ(Heard().size(), 10u);
    EXPECT_EQ(scroll->GetItemTrans(9)->localPosition(), Vector3(0.15f, 2, 0));
    scroll->visibleDis = 0.1f;
    scroll->lines = {{0, 0, 0}};
    scroll->numItems(4);
    EXPECT_THAT(Heard(), ElementsAre("0", "1", "2", "3"));
    scroll->numItems(3);
    EXPECT_THAT(Heard(), ElementsAre("0", "1", "2", "--1"));
    scroll->SetScrollPer(5);
    EXPECT_EQ(scroll->transform->localPosition(), Vector3(-0.2f, 0, 0));
    scroll->itemRenderer = [&](int, Ref<Transform>, bool) {
        if (scroll->lines.count() > 1) return;
        scroll->lines.resize(40);
        scroll->numItems(40);
    };
    scroll->numItems(5);
    EXPECT_TRUE(scroll->GetItemTrans(39));
}

TEST_F(ToolsTest, StatesTellOfTheirEnd) {
    auto object = Build(
        R"({"Animator": {"controller": {"states": {"idle": {"clip": {"length": 0.5, "loop": true}}, "jump": {"clip": {"length": 0.35}, "next": "idle"}}}},
        "tqHalcyra.Plugins.Vorsane.VuCore.Animator.AnimatorHelper": {"stateNameList": ["idle", "jump"]}, "tqHalcyra.Plugins.Vorsane.VuCore.SingleInAnimator": {}})");
    auto helper = object->GetComponent<AnimatorHelper>();
    helper->_doneCall = [](std::string state) { heard.push_back(state); };
    RunFor(1.8);
    EXPECT_THAT(Heard(), ElementsAre("idle"));  // of its rounds only the first
    helper->Play("none", 0, 0);
    helper->Play("jump", 0, 0);
    EXPECT_EQ(helper->GetCurrentAniName(), "jump");
    RunFor(0.6);
    EXPECT_THAT(Heard(), ElementsAre("jump", "jump"));  // at its end, and when it is left
    helper->_doneCall = {};
    auto single = object->GetComponent<SingleInAnimator>();
    const Callback<void()> done = Say("done");
    single->AddDoneCall(done);
    single->AddDoneCall(done);
    single->Play("jump", false);
    RunFor(0.2);
    EXPECT_THAT(Heard(), IsEmpty());
    RunFor(0.4);
    EXPECT_THAT(Heard(), testing::Contains("done"));
}

TEST_F(ToolsTest, TreesAreSearchedInBothOrders) {
    auto root =
        Build(R"({"name": "root", "children": [{"name": "A", "active": false, "children": [{"name": "A1"}]}, {"name": "B", "tag": "b"}]})")
            ->transform;
    root->name("root");
    using X = TransformExtension;
    auto order = [&](auto search) {
        std::string names;
        search(root, [&](const X::Node& each) {
            names += each->name() + " ";
            return X::Node();
        });
        return names;
    };
    EXPECT_EQ(order(X::BFSVisit), "root A B A1 ");
    EXPECT_EQ(order(X::DFSVisit), "root A A1 B ");
    EXPECT_EQ(X::FindChild_ByTag(root, "b")->name(), "B");
    EXPECT_EQ(X::GetChildByName(root, "A1", false), nullptr);
    EXPECT_EQ(X::GetChildByName(root, "A1", true)->name(), "A1");
    List<std::string> paths;
    X::GetAllChildrenPath(root, paths);
    EXPECT_THAT(paths, ElementsAre("A", "A/A1", "B"));
    List<Ref<Transform>> all;
    X::GetChildren(root, true, all);
    EXPECT_EQ(all[0]->name() + all[1]->name() + all[3]->name(), "A1Aroot");
    EXPECT_EQ(X::FindComponent_BFS<Animator>(root, "C"), nullptr);
    EXPECT_EQ(X::FindComponent_DFS<Animator>(root, "B"), nullptr);
    EXPECT_THAT(Errors(), ElementsAre("cann't find child transform C in root", "Component is null, type = engine.Animator"));
    X::ZomeLocalScaleY(root, 3);
    X::SetLocalRotY(root, 90);
    X::SetParentAndPos(all[0], {1, 2, 3}, {});
    EXPECT_EQ(root->localScale(), Vector3(1, 3, 1));
    EXPECT_EQ(all[0]->parent()->name(), "A");

    auto follower = CreateObject("Follower")->AddComponent<FollowBehaviour>();
    follower->transform->position({0, 5, 0});
    follower->SetFollowTrans(root);
    follower->SetIsFollow(true);
    root->position({3, 0, 0});
    Frames(1);
    EXPECT_EQ(follower->transform->position(), Vector3(3, 5, 0));
}

TEST_F(ToolsTest, SmallBehavioursDoTheirJob) {
    auto object = Build(
        R"({"at": [1, 2, 3], "turn": [0, 30, 0], "RigidBody": {}, "children": [{"MeshFilter": {"sharedMesh": "shape:box"}, "MeshCollider": {}}],
        "tqHalcyra.Plugins.Vorsane.VuCore.TransformHelper": {}, "tqHalcyra.Plugins.Vorsane.VuCore.PhysicController": {},
        "tqHalcyra.Plugins.Vorsane.VuCore.AnimatorEffectByEvent": {},
        "Animator": {"controller": {"states": {"idle": {"behaviours": {"tqHalcyra.Plugins.Vorsane.VuCore.StateSMB": {"stateName": "spark"}}}}}}})");
    object->GetComponent<PhysicController>()->DisablePhysics();
    EXPECT_FALSE(object->GetComponent<RigidBody>()->useGravity());
    EXPECT_FALSE(object->GetComponentInChildren<MeshCollider>(true)->enabled());
    object->transform->SetPlace({9, 9, 9}, {});
    object->GetComponent<TransformHelper>()->TweenToInit(1);
    EXPECT_EQ(object->transform->position(), Vector3(1, 2, 3));
    EXPECT_NEAR(object->transform->eulerAngles().y, 30, 1e-3);
    auto look = object->AddComponent<LookAtBehaviour>();
    look->SetLookTarget(CreateObject("Target")->transform);
    look->m_target->position({1, 2, 10});
    Frames(2);
    EXPECT_EQ(object->transform->forward(), Vector3::forward);
}

TEST_F(ToolsTest, BakedTemplatesShareTheirLightmaps) {
    const auto first = Texture::Create(1, 1), second = Texture::Create(1, 1), scene = Texture::Create(1, 1);
    Lightmaps::current.maps = {{scene, {}, {}}};
    auto bake = [](const Ref<Texture>& map) {
        auto renderer = Build(R"({"box": "red"})")->GetComponent<Renderer>();
        PrefabLightmapData::ApplyLightmaps({{renderer, 0, {1, 2, 3, 4}}}, {map}, {});
        return renderer->lightmapIndex;
    };
    EXPECT_EQ(bake(first), 1);
    EXPECT_EQ(bake(second), 2);
    EXPECT_EQ(bake(first), 1);
    EXPECT_EQ(bake(scene), 0);
    EXPECT_EQ(Lightmaps::current.maps.count(), 3);

    auto fonts = As<TMPFontManager>(MakeAsset(R"({"tqHalcyra.Plugins.Vorsane.VuCore.TMPFontManager": {"_fontList": [
        {"key": "title", "languageItems": [{"languageType": "ja_jp", "fontMats": ["color:red"]}, {"languageType": "ja_jp"}]}]}})",
                                              classOf<DataAsset>, "fonts.asset"));
    ASSERT_TRUE(fonts);
    EXPECT_EQ(fonts->_fontList[0].Find(LanguageType::ja_jp)->fontMats.count(), 1);
    EXPECT_EQ(fonts->_fontList[0].Find(LanguageType::en_us), nullptr);
}

TEST_F(ToolsTest, SumsAndTextsAreExact) {
    for (auto& [number, text] : std::vector<std::pair<float, const char*>>{{9999, "9999"},
                                                                           {10000, "10000"},
                                                                           {10001, "10.00K"},
                                                                           {12345, "12.35K"},
                                                                           {12000, "12.00K"},
                                                                           {123456, "123.5K"},
                                                                           {120000, "120K"},
                                                                           {1234567, "1234K"},
                                                                           {1e7f, "10000K"},
                                                                           {10000001, "10.00M"}})
        EXPECT_EQ(KMBTUtil::FloatToKMBT(number), text);
    EXPECT_EQ(ParseUtil::FormatHMSTime("{0:D2}:{1:D2}:{2:D2}", 3725) + ParseUtil::FormatMSTime(" {0}:{1}", 3725), "01:02:05 62:5");
    EXPECT_EQ(ParseUtil::AddSep("añc", "-"), "a-ñ-c");
    EXPECT_EQ(ParseUtil::AESDecipher(ParseUtil::AESEncrypt("gold")), "gold");
    EXPECT_EQ(StringExtension::GetNameNoBrackets("Hero (red) (a(b)c"), "Hero  (ac");
    EXPECT_EQ(StringExtension::GetLastPartNameOfPath("a/b\\c/"), "c");
    EXPECT_EQ(StringExtension::ToInt32("12a") + StringExtension::ToInt32("7"), 7);

    const ParseUtil::Grid grid{{1, 2, 3}, {4, 5, 6}};
    EXPECT_EQ(ParseUtil::RotateArray(grid, true), (ParseUtil::Grid{{4, 1}, {5, 2}, {6, 3}}));
    EXPECT_EQ(ParseUtil::RotateArray(ParseUtil::RotateArray(grid, true), false), grid);
    EXPECT_EQ(ParseUtil::FlipArray(grid, true), (ParseUtil::Grid{{3, 2, 1}, {6, 5, 4}}));
    EXPECT_EQ(ParseUtil::IntersectionPoint({0, 0}, {2, 2}, {0, 2}, {2, 0}), Vector2(1, 1));
    EXPECT_EQ(ParseUtil::IntersectionPoint({0, 0}, {2, 2}, {2, 2}, {3, 0}), std::nullopt);  // they only touch
    const List<Vector2> square{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    EXPECT_TRUE(ParseUtil::IsInPolygon({0.5f, 0.5f}, square));
    EXPECT_FALSE(ParseUtil::IsInPolygon({-1, 0}, square));
    EXPECT_TRUE(ParseUtil::CheckPointIsInLine({1, 0.5f}, {0, 0}, {2, 0}, 0.5f));
    EXPECT_FALSE(ParseUtil::CheckPointIsInLine({3, 0}, {0, 0}, {2, 0}, 0.5f));

    Vector3 center;
    EXPECT_NEAR(std::abs(MeshUtil::CalculateSumVolume(Mesh::Shape("box"), {1, 2, 3}, center)), 6, 1e-4);
    EXPECT_NEAR(MeshUtil::CalculateSumArea(Mesh::Shape("box"), {1, 2, 3}), 22, 1e-4);
    auto list = ListPoolStatic<int>::Get();
    list->Add(3);
    ListPoolStatic<int>::Recycle(list);
    EXPECT_EQ(ListPoolStatic<int>::Get(), list);
    EXPECT_EQ(list->count(), 0);
}
