#include "framework/net/servers/SmtpClass.h"

#include "engine/core/describe.h"
#include "engine/net/mail.h"
#include "framework/util/log/LogDebug.h"

using namespace engine;

DESCRIBE(Dravo::Script::SmtpClass) { METHODS(SendMail) }

namespace Dravo::Script {

bool SmtpClass::SendMail(const std::string& mailSvr, const std::string& addr, const std::string& account, const std::string& pwd,
                         const List<std::string>& ReciveAddrList, const std::string& Subject, const std::string& Content,
                         const std::map<std::string, std::string>& AttachFile) {
    REPLACEABLE_STATIC(SendMail, mailSvr, addr, account, pwd, ReciveAddrList, Subject, Content, AttachFile);
    if (ReciveAddrList.empty()) return false;
    return Guarded("SendMail", [&] {
        Mail mail{
            .server = mailSvr, .user = account, .password = pwd, .from = addr, .to = ReciveAddrList, .subject = Subject, .text = Content};
        for (auto& [name, path] : AttachFile) mail.attachments.emplace_back(name, Base::LogDebug::Instance()->ReadAllText2(path));
        engine::SendMail(mail);
    });
}

}
