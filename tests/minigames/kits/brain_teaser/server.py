"""Prints its port, then the path and the body of each post. It answers
/api/update with the JSON that it was started with, and some files badly: cut, silent after a few bytes, or with a login page."""
import os
import sys
import time
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer


class Handler(BaseHTTPRequestHandler):
    def answer(self, status, body, length=None):
        self.send_response(status)
        self.send_header("Content-Length", str(len(body) if length is None else length))
        self.end_headers()
        self.wfile.write(body)
        self.wfile.flush()

    def do_POST(self):
        body = self.rfile.read(int(self.headers["Content-Length"] or 0))
        os.write(1, self.path.encode() + b" " + body + b"\n")  # whole, whatever other threads print
        self.answer(200, sys.argv[1].encode() if self.path == "/api/update" else b"noted")

    def do_GET(self):
        if "empty" in self.path:
            self.answer(204, b"")
        elif "cut" in self.path:
            self.answer(200, b"12345", 10)
        elif "silent" in self.path:
            self.answer(200, b"12345", 10)
            time.sleep(60)
        else:
            self.answer(200, b"<html>Please log in</html>")
        self.close_connection = True

    def log_message(self, *_):
        pass


server = ThreadingHTTPServer(("127.0.0.1", 0), Handler)
server.daemon_threads = True
print(server.server_port, flush=True)
server.serve_forever()
