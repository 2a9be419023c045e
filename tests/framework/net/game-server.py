"""A game server for the tests. Prints its ports, one a line:

1. answers each message: to module 1 with plain frames, 2 compressed, 3 compressed and sent in small pieces; below action
   400 with session 0x01020304. Action 9 makes it close, 10 send a damaged frame, 11 send a message without an end, 12 send
   10,000 messages that unpack to 160 MB, and close.
2. closes each connection at once.
3. accepts and never says anything.
4. refuses.
"""
import random
import socket
import struct
import threading

FULL = 16383


def lzo(data):
    """LZO1X, by the description of the format: long literals and matches within 16 KiB."""
    out, seen, at, start = bytearray(), {}, 0, 0

    def long_length(length, short):
        if length <= short:
            return bytes([length])
        length -= short
        zeros, rest = divmod(length - 1, 255)
        return b"\0" * (zeros + 1) + bytes([rest + 1])

    def literals(end):
        run = data[start:end]
        if not run:
            return
        if not out and len(run) <= 238:
            out.append(len(run) + 17)
        elif len(run) < 4 and out:
            out[-2] |= len(run)                      # in the match before
        else:
            out.extend(long_length(len(run) - 3, 15))
        out.extend(run)

    while at + 4 <= len(data):
        key = data[at:at + 4]
        old = seen.get(key, -1)
        seen[key] = at
        if old < 0 or at - old > 16384:
            at += 1
            continue
        length = 4
        while at + length < len(data) and data[old + length] == data[at + length]:
            length += 1
        literals(at)
        code = long_length(length - 2, 31)
        out.append(32 | code[0])
        out.extend(code[1:])
        out.extend(struct.pack("<H", (at - old - 1) << 2))
        at += length
        start = at
    literals(len(data))
    return bytes(out) + b"\x11\0\0"


def frames(message, packed):
    pieces = [message[i:i + FULL] for i in range(0, len(message), FULL)]
    for piece in pieces:
        small = lzo(piece) if packed else piece
        if packed and len(small) < len(piece):
            yield struct.pack("<H", len(small) | 0x8000) + small
        else:
            yield struct.pack("<H", len(piece)) + piece
    if len(pieces[-1]) == FULL:
        yield struct.pack("<HI", 4, 0xBADDBADD)


def read(connection, count):
    data = b""
    while len(data) < count:
        piece = connection.recv(count - len(data))
        if not piece:
            raise EOFError
        data += piece
    return data


def messages(connection):
    message = b""
    while True:
        length, = struct.unpack("<H", read(connection, 2))
        frame = read(connection, length)
        if len(message) >= FULL and frame == b"\xdd\xba\xdd\xba":
            frame = b""
        message += frame
        if length != FULL:
            yield message
            message = b""


def serve(connection):
    try:
        for message in messages(connection):
            source, destination, module, action = struct.unpack_from("<BBHI", message)
            if action == 9:
                break
            if action == 10:
                connection.sendall(b"\x10\x80" + b"\xff" * 16)
                continue
            if action == 11:
                while True:
                    connection.sendall(struct.pack("<H", FULL) + bytes(FULL))
            if action == 12:
                connection.sendall(b"".join(frames(struct.pack("<BBHI", 0, 0, 1, 1000) + bytes(16000), True)) * 10000)
                break
            answer = struct.pack("<BBHI", destination, source, module, action)
            answer += struct.pack("<I", 0x01020304) if action < 400 else b""
            data = b"".join(frames(answer + message[8:], module > 1))
            while module == 3 and data:
                cut = random.randint(1, 4000)
                connection.sendall(data[:cut])
                data = data[cut:]
            connection.sendall(data)
    except (EOFError, OSError):
        pass
    connection.close()


def listen(handle):
    server = socket.create_server(("127.0.0.1", 0), backlog=4000)
    print(server.getsockname()[1], flush=True)

    def accept():
        while True:
            connection, _ = server.accept()
            connection.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
            handle(connection)
    threading.Thread(target=accept).start()


silent = []
listen(lambda connection: threading.Thread(target=serve, args=(connection,)).start())
listen(lambda connection: connection.close())
listen(silent.append)
refusing = socket.socket()                           # bound, so that nobody else takes the port
refusing.bind(("127.0.0.1", 0))
print(refusing.getsockname()[1], flush=True)
