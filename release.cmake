# The settings of a release. These are placeholders: change them here, or with -D, before anything is published.
set(UTILITY_PASS_PHRASE "change-these" CACHE STRING "12 characters that the scripts' helpers encrypt with")
set(INIT_CHUNK_VECTOR "init-chunk-start" CACHE STRING "the 16 characters with which the init chunk's encryption begins")
set(BUNDLE_PASS_PHRASE "change-this-phrase" CACHE STRING "18 characters that encrypted bundles are read and packed with")
set(AREA_SCOPE_HOST "mrcaeepamxl..eoa" CACHE STRING "the host that tells the player's service area, scrambled by Utility::ChangeString(host, 2)")
set(SCRAMBLE_BYTE 90 CACHE STRING "what scrambled descriptions are joined with, here and by whoever publishes them")
set(RESOURCE_SCRIPT_KEY 0x5A17C3E9 CACHE STRING "the first word that scrambled resource scripts are written with")

# The scripts' first chunk travels encrypted inside the program.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS framework/core/res_lu.lua)
string(MD5 key "${UTILITY_PASS_PHRASE}")
string(HEX "${key}" key)
string(HEX "${INIT_CHUNK_VECTOR}" vector)
execute_process(COMMAND openssl enc -aes-256-cbc -K ${key} -iv ${vector} -base64 -A -in ${CMAKE_SOURCE_DIR}/framework/core/res_lu.lua
    OUTPUT_VARIABLE INIT_CHUNK OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)

# Code reads them with #include "generated/release.h".
file(CONFIGURE OUTPUT generated/release.h CONTENT [[
#define UTILITY_PASS_PHRASE "@UTILITY_PASS_PHRASE@"
#define INIT_CHUNK_VECTOR "@INIT_CHUNK_VECTOR@"
#define INIT_CHUNK "@INIT_CHUNK@"
#define BUNDLE_PASS_PHRASE "@BUNDLE_PASS_PHRASE@"
#define AREA_SCOPE_HOST "@AREA_SCOPE_HOST@"
#define SCRAMBLE_BYTE @SCRAMBLE_BYTE@
#define RESOURCE_SCRIPT_KEY @RESOURCE_SCRIPT_KEY@
]])

set(COMPONENT_AES_KEY "{k8#Qv!zR2&pL%x}" CACHE STRING "16 characters: the default AES key of the component framework's helpers")
set(COMPONENT_DES_KEY "<q9Z%e7!" CACHE STRING "8 characters: their default DES key")
file(CONFIGURE OUTPUT generated/kit-keys.h CONTENT [[
#define COMPONENT_AES_KEY "@COMPONENT_AES_KEY@"
#define COMPONENT_DES_KEY "@COMPONENT_DES_KEY@"
]])

set(SHELL_A_STATISTICS_HOST "" CACHE STRING "the server that hears of started levels from the games of app shell A; none: nothing is sent")
set(SHELL_A_STATISTICS_DEVICE "KQW7RM2PZX9NV5B" CACHE STRING "15 capitals and digits: what they call the device")
set(SHELL_A_FILE_KEY 90 CACHE STRING "the byte that their bundles are joined with")
file(CONFIGURE OUTPUT generated/shell-a.h CONTENT [[
#define SHELL_A_STATISTICS_HOST "@SHELL_A_STATISTICS_HOST@"
#define SHELL_A_STATISTICS_DEVICE "@SHELL_A_STATISTICS_DEVICE@"
#define SHELL_A_FILE_KEY @SHELL_A_FILE_KEY@
]])

set(PREFERENCES_KEY "change-this-key" CACHE STRING "what the ball shooter's stored values are enciphered with")
file(CONFIGURE OUTPUT generated/preferences-key.h CONTENT [[
#define PREFERENCES_KEY "@PREFERENCES_KEY@"
]])

set(BRAIN_TEASER_HOST "" CACHE STRING "the game server of the brain-teaser framework, an https address; none: nothing is sent")
set(BRAIN_TEASER_ANALYTICS_HOST "" CACHE STRING "where its own analytics client reports to; none: nothing is sent")
set(BRAIN_TEASER_PRIVACY_PAGE "" CACHE STRING "the page with its privacy policy")
set(BRAIN_TEASER_CIPHER_KEY "Pq7ZxN2rVb9kTs4MwYd6LfHc3Jg8Ra1E" CACHE STRING "32 characters: its server deciphers what is posted with them")
set(BRAIN_TEASER_CIPHER_VECTOR "7315926048173592" CACHE STRING "16 characters with which that encryption begins")
file(CONFIGURE OUTPUT generated/brain-teaser.h CONTENT [[
#define BRAIN_TEASER_HOST "@BRAIN_TEASER_HOST@"
#define BRAIN_TEASER_ANALYTICS_HOST "@BRAIN_TEASER_ANALYTICS_HOST@"
#define BRAIN_TEASER_PRIVACY_PAGE "@BRAIN_TEASER_PRIVACY_PAGE@"
#define BRAIN_TEASER_CIPHER_KEY "@BRAIN_TEASER_CIPHER_KEY@"
#define BRAIN_TEASER_CIPHER_VECTOR "@BRAIN_TEASER_CIPHER_VECTOR@"
]])
