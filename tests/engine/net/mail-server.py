"""mail-server.py [CERTIFICATE KEY]: an SMTP server with a login (anna, secret). Prints its port, then a line for each mail."""
import email.policy
import json
import ssl
import sys
import time
import warnings

from aiosmtpd.controller import Controller
from aiosmtpd.smtp import AuthResult

warnings.simplefilter("ignore")


class Mails:
    async def handle_DATA(self, server, session, envelope):
        mail = email.message_from_bytes(envelope.content, policy=email.policy.default)
        parts = [part for part in mail.walk() if not part.is_multipart()]
        print(json.dumps({
            "from": envelope.mail_from, "to": envelope.rcpt_tos, "secure": session.ssl is not None, "subject": mail["Subject"],
            "headers": sorted(mail.keys()), "names": [part.get_filename() or "" for part in parts],
            "texts": [part.get_content().replace("\r\n", "\n").rstrip("\n") for part in parts],
        }, ensure_ascii=False), flush=True)
        return "250 taken"


def login(server, session, envelope, mechanism, data):
    return AuthResult(handled=False, success=data.login == b"anna" and data.password == b"secret")


tls = None
if len(sys.argv) > 1:
    tls = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    tls.load_cert_chain(*sys.argv[1:3])


class AnyPort(Controller):
    def _trigger_server(self):                  # it knocks to see whether all is well, and must know where
        self.port = self.server.sockets[0].getsockname()[1]
        super()._trigger_server()


controller = AnyPort(Mails(), hostname="127.0.0.1", port=0, authenticator=login, auth_require_tls=False, tls_context=tls)
controller.start()
print(controller.port, flush=True)
time.sleep(1000)
