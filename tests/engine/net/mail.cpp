#include "engine/net/mail.h"

#include "engine/data/json.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;

TEST(SendMail, ArrivesAsItWas) {
    Peer server({"/usr/bin/python3", "tests/engine/net/mail-server.py"});
    Mail mail{.server = "localhost:" + server.Line(),
              .user = "anna",
              .password = "secret",
              .from = "Änna <anna@example.com>",
              .to = {"bob@example.com", "Carl <carl@example.com>"},
              .subject = "日志 und ein sehr langer Betreff, der nicht in eine Zeile passt\r\nBcc: eve@example.com",
              .text = "Hello\n.\n" + std::string(3000, 'x') + "\nend",
              .attachments = {{"ü \"1\"\r\n.log", "第一行\nsecond"}, {"b.txt", ""}}};
    SendMail(mail);
    auto got = Json::Parse(server.Line());
    EXPECT_EQ(got["from"].text(), "anna@example.com");
    EXPECT_EQ(got["to"].Write(), R"(["bob@example.com","carl@example.com"])");
    EXPECT_EQ(got["secure"].boolean(), false);
    EXPECT_THAT(got["subject"].text(), testing::StartsWith("日志 und ein sehr langer Betreff, der nicht in eine Zeile passt"));
    EXPECT_THAT(got["headers"].Write(), testing::Not(testing::HasSubstr("Bcc")));
    EXPECT_EQ(got["names"].size(), 3u);
    EXPECT_EQ(got["texts"][0].text(), mail.text);
    EXPECT_EQ(got["texts"][1].text(), "第一行\nsecond");
    EXPECT_THAT(got["headers"].Write(), testing::HasSubstr("Date"));

    for (const char* address : {"bob", "bob@example.com\r\nRCPT TO:<eve@example.com>", "Bob <bob@example.com> SIZE=1\r\n", "<>", ""}) {
        mail.to = {address};
        EXPECT_THROW(SendMail(mail), Error) << address;
    }
    mail.to = {"bob@example.com"};
    mail.password = "wrong";
    EXPECT_THROW(SendMail(mail), Error);
}

TEST(SendMail, EncryptsWhereTheServerCan) {
    TlsServers certificates;
    for (auto& [name, address] : certificates.addresses) {
        auto file = certificates.folder.path + "/" + name;
        Peer server({"/usr/bin/python3", "tests/engine/net/mail-server.py", file + ".pem", file + ".key"});
        Mail mail{.server = "localhost:" + server.Line(),
                  .user = "anna",
                  .password = "secret",
                  .from = "a@example.com",
                  .to = {"b@example.com"},
                  .subject = "s",
                  .text = "t"};
        if (name == "good") {
            SendMail(mail);
            EXPECT_TRUE(Json::Parse(server.Line())["secure"].boolean());
        } else {
            EXPECT_THROW(SendMail(mail), Error) << name;
        }
    }
}

TEST(SendMail, DoesNotWaitForEver) {
    Answers silent("sleep 100");
    Mail mail{.server = "127.0.0.1:" + std::to_string(silent.port), .from = "a@example.com", .to = {"b@example.com"}};
    EXPECT_THROW(SendMail(mail, 0.5f), Error);
}
