#pragma once
namespace engine {

// Makes a transfer of libcurl refuse servers whose certificate isn't right: the chain up to the system's roots, or those of the
// file that SSL_CERT_FILE names, the dates and the host's name. Every transfer goes through here.
void CheckCertificates(void* curl);

}
