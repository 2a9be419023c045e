"""Answers the web request on its input with that request."""
import sys

head, size = b"", 0
while line := sys.stdin.buffer.readline():
    head += line
    if line.lower().startswith(b"content-length:"):
        size = int(line.split(b":")[1])
    if line == b"\r\n":
        sys.stdout.buffer.write(b"HTTP/1.0 200 OK\r\n\r\n" + head + sys.stdin.buffer.read(size))
        break
