"""log-server.py ftp FOLDER | http: takes uploads of logs. Prints its port.

The FTP server knows the user "log" with the password "secret". The web server answers with what the form's one file was.
"""
import email.policy
import http.server
import logging
import sys

from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer


class Form(http.server.BaseHTTPRequestHandler):
    def do_POST(self):
        body = self.rfile.read(int(self.headers["Content-Length"]))
        form = email.message_from_bytes(f"Content-Type: {self.headers['Content-Type']}\r\n\r\n".encode() + body, policy=email.policy.HTTP)
        part, = form.iter_parts()
        field = part.get_param("name", header="Content-Disposition")
        self.send_response_only(200)
        self.end_headers()
        self.wfile.write(f"{field} {part.get_filename()} {part.get_content_type()} {part.get_content().hex()}".encode())


if sys.argv[1] == "ftp":
    logging.disable(logging.CRITICAL)
    FTPHandler.authorizer = DummyAuthorizer()
    FTPHandler.authorizer.add_user("log", "secret", sys.argv[2], perm="elradfmw")
    server = FTPServer(("127.0.0.1", 0), FTPHandler)
else:
    server = http.server.HTTPServer(("127.0.0.1", 0), Form)
print(server.socket.getsockname()[1], flush=True)
server.serve_forever()
