# The settings of a release. These are placeholders: change them here before anything is published, or with -DRELEASE_NAME=VALUE.
option(RELEASE "the program may talk to the hosts below; any other build sends them nothing" OFF)

function(setting name value about)                     # a number after that: so many characters
    if(DEFINED RELEASE_${name})
        set(value "${RELEASE_${name}}")
    endif()
    string(LENGTH "${value}" length)
    if(ARGC GREATER 3 AND NOT length EQUAL ARGV3)
        message(FATAL_ERROR "${name} has ${length} characters instead of ${ARGV3}: ${about}")
    elseif(value MATCHES "[\"\\\n]")
        message(FATAL_ERROR "${name} can't hold quotes, backslashes or line breaks")
    elseif(RELEASE AND value MATCHES "^change-th")
        message(WARNING "${name} is still the placeholder that everybody can read: ${about}")
    endif()
    set(${name} "${value}" PARENT_SCOPE)
endfunction()
macro(host name value about)
    setting(${name} "${value}" "${about}")
    if(NOT RELEASE)
        set(${name} "")
    endif()
endmacro()

setting(UTILITY_PASS_PHRASE "change-these" "the scripts' helpers encrypt with it" 12)
setting(INIT_CHUNK_VECTOR "init-chunk-start" "the init chunk's encryption begins with it" 16)
setting(BUNDLE_PASS_PHRASE "change-this-phrase" "encrypted bundles are read and packed with it" 18)
host(AREA_SCOPE_HOST "change-this-host" "tells the player's service area; scrambled by Utility::ChangeString(host, 2)")
setting(SCRAMBLE_BYTE 90 "what scrambled descriptions are joined with, here and by whoever publishes them")
setting(RESOURCE_SCRIPT_KEY 0x5A17C3E9 "the first word that scrambled resource scripts are written with")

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

setting(COMPONENT_AES_KEY "{k8#Qv!zR2&pL%x}" "the default AES key of the component framework's helpers" 16)
setting(COMPONENT_DES_KEY "<q9Z%e7!" "their default DES key" 8)
file(CONFIGURE OUTPUT generated/kit-keys.h CONTENT [[
#define COMPONENT_AES_KEY "@COMPONENT_AES_KEY@"
#define COMPONENT_DES_KEY "@COMPONENT_DES_KEY@"
]])

host(SHELL_A_STATISTICS_HOST "" "the server that hears of started levels from the games of app shell A; none: nothing is sent")
setting(SHELL_A_STATISTICS_DEVICE "KQW7RM2PZX9NV5B" "capitals and digits: what they call the device" 15)
setting(SHELL_A_FILE_KEY 90 "the byte that their bundles are joined with")
file(CONFIGURE OUTPUT generated/shell-a.h CONTENT [[
#define SHELL_A_STATISTICS_HOST "@SHELL_A_STATISTICS_HOST@"
#define SHELL_A_STATISTICS_DEVICE "@SHELL_A_STATISTICS_DEVICE@"
#define SHELL_A_FILE_KEY @SHELL_A_FILE_KEY@
]])

setting(PREFERENCES_KEY "change-this-key" "what the ball shooter's stored values are enciphered with")
file(CONFIGURE OUTPUT generated/preferences-key.h CONTENT [[
#define PREFERENCES_KEY "@PREFERENCES_KEY@"
]])

host(BRAIN_TEASER_HOST "" "the game server of the brain-teaser framework, an https address; none: nothing is sent")
host(BRAIN_TEASER_ANALYTICS_HOST "" "where its own analytics client reports to; none: nothing is sent")
setting(BRAIN_TEASER_PRIVACY_PAGE "" "the page with its privacy policy")
setting(BRAIN_TEASER_CIPHER_KEY "Pq7ZxN2rVb9kTs4MwYd6LfHc3Jg8Ra1E" "its server deciphers what is posted with them" 32)
setting(BRAIN_TEASER_CIPHER_VECTOR "7315926048173592" "that encryption begins with it" 16)
file(CONFIGURE OUTPUT generated/brain-teaser.h CONTENT [[
#define BRAIN_TEASER_HOST "@BRAIN_TEASER_HOST@"
#define BRAIN_TEASER_ANALYTICS_HOST "@BRAIN_TEASER_ANALYTICS_HOST@"
#define BRAIN_TEASER_PRIVACY_PAGE "@BRAIN_TEASER_PRIVACY_PAGE@"
#define BRAIN_TEASER_CIPHER_KEY "@BRAIN_TEASER_CIPHER_KEY@"
#define BRAIN_TEASER_CIPHER_VECTOR "@BRAIN_TEASER_CIPHER_VECTOR@"
]])
