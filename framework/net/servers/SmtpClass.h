#pragma once
#include "engine/core/list.h"

#include <map>
#include <string>

namespace Dravo::Script {

struct SmtpClass {
    // Blocks until the mail is sent. False, with the reason in the log, when it could not be.
    static bool SendMail(const std::string& mailSvr, const std::string& addr, const std::string& account, const std::string& pwd,
                         const engine::List<std::string>& ReciveAddrList, const std::string& Subject, const std::string& Content,
                         const std::map<std::string, std::string>& AttachFile);  // name → path of a text file
};

}
