#pragma once
// Mail over SMTP.
#include "engine/core/list.h"

#include <string>
#include <utility>

namespace engine {

struct Mail {
    std::string server;          // "mail.example.com", with ":587" unless the port is 25
    std::string user, password;  // none: no login
    std::string from;            // "anna@example.com" or "Anna <anna@example.com>"
    List<std::string> to;
    std::string subject, text;                                          // anything, in UTF-8
    std::vector<std::pair<std::string, std::string>> attachments = {};  // name and text
};

// Blocks for so many seconds at the most and throws Error when the server hasn't taken the mail. The connection is encrypted
// whenever the server can do it, and then its certificate must be right.
void SendMail(const Mail& mail, float timeout = 30);

}
