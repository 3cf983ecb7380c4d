// Why an update failed; the numbers are shown to the player.
#pragma once

namespace client {

enum class LoadingError {
    LS_FILE_RELEASE_FAILED = 10,
    LS_CONFIG_FILE_ERROR = 20,
    LS_SDK_ERROR = 21,
    LS_FILE_DOWNLOAD_ERROR = 22,
    LS_CONFIG_PARAMTER_ERROR = 23,
    LS_CONFIG_DIFF_FILE_ERROR = 24,
    LS_TIMEOUT = 30,
    LS_MD5_NOT_MATCH = 31,
    LS_EXTRACT_ERROR = 40,
    LS_PLATFORM_ERROR = 50,
    LS_NO_INTERNET_ERROR = 60,
    LS_SPACE_NOT_ENOUGH = 61,
    LS_SD_CARD_UNMOUNT = 62,
    LS_USER_CANCEL_UPDATE = 70,
    LS_SERVER_IS_UPDATING = 71,
};

}  // namespace client
