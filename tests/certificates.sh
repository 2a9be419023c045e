#!/bin/sh
# certificates.sh FOLDER: a root (root.pem) and what servers show: good, expired, otherhost, selfsigned (each .pem with its .key)
set -e
cd "$1"
key() { openssl genpkey -algorithm EC -pkeyopt ec_paramgen_curve:prime256v1 -out "$1.key"; }
key root
openssl req -x509 -key root.key -subj "/CN=a root for tests" -days 30 -out root.pem
server() { # name host days
    key "$1"
    printf 'subjectAltName=%s' "$2" > names
    openssl req -new -key "$1.key" -subj "/CN=server" -out request
    openssl x509 -req -in request -CA root.pem -CAkey root.key -CAcreateserial -days "$3" -extfile names -out "$1.pem"
}
server good DNS:localhost,IP:127.0.0.1 30
server expired DNS:localhost,IP:127.0.0.1 0
server otherhost DNS:elsewhere.example 30
key selfsigned
openssl req -x509 -key selfsigned.key -subj "/CN=localhost" -addext subjectAltName=DNS:localhost,IP:127.0.0.1 -days 30 -out selfsigned.pem
sleep 1 # in its last second, some libraries still take a certificate
