-- The texts of the loading screen in each language. A language without a table here is shown the
-- default one; a text that a table lacks stays as the client has it built in.

default_language = "en"

LanguageMapTable = {
    ChineseSimplified = "zh",
    English = "en",
    German = "de",
}

LoadingModule = {
    en = {
        first_enter_game = "The first start takes a little longer.",
        request_mobile_config = "Looking for updates",
        resource_check = "Checking files",
        downing_files = "Downloading the newest files",
        extracting_file = "Unpacking files",
        enter_game = "Entering the game..",
        downloading_tips1 = "",
        downloading_tips2 = " of ",
        downloading_tips3 = " MB, ",
        downloading_tips4 = " KB/s",
        confirm_update_tips = "You aren't on Wi-Fi. Download over mobile data?",

        error_code = "error",
        request_config_error = "The server can't be reached. Please check your connection.",
        force_update = "This version is too old. Please update the application first.",
        file_download_error = "Files couldn't be downloaded.",
        file_download_timeout = "The download took too long.",
        file_md5_not_match = "Downloaded files were damaged.",
        extract_error = "Files couldn't be unpacked.",
        wifi_error = "No network. Please check your connection.",
        no_space_error = "There isn't enough free storage.",
        sd_card_unmount = "The storage can't be used.",
        cancel_update_error = "You cancelled the update.",
        server_updating = "The server is being updated. Please try again in a moment.",
        diff_file_error = "The server couldn't prepare the update.",
    },
    de = {
        first_enter_game = "Der erste Start dauert etwas länger.",
        request_mobile_config = "Suche nach Aktualisierungen",
        resource_check = "Dateien werden geprüft",
        downing_files = "Die neuesten Dateien werden geladen",
        extracting_file = "Dateien werden entpackt",
        enter_game = "Das Spiel beginnt ..",
        downloading_tips1 = "",
        downloading_tips2 = " von ",
        downloading_tips3 = " MB, ",
        downloading_tips4 = " KB/s",
        confirm_update_tips = "Kein WLAN. Über mobile Daten laden?",

        error_code = "Fehler",
        request_config_error = "Der Server ist nicht erreichbar. Bitte die Verbindung prüfen.",
        force_update = "Diese Version ist zu alt. Bitte zuerst die Anwendung aktualisieren.",
        file_download_error = "Dateien konnten nicht geladen werden.",
        file_download_timeout = "Das Laden hat zu lange gedauert.",
        file_md5_not_match = "Geladene Dateien waren beschädigt.",
        extract_error = "Dateien konnten nicht entpackt werden.",
        wifi_error = "Kein Netz. Bitte die Verbindung prüfen.",
        no_space_error = "Es ist nicht genug Speicher frei.",
        sd_card_unmount = "Der Speicher ist nicht nutzbar.",
        cancel_update_error = "Die Aktualisierung wurde abgebrochen.",
        server_updating = "Der Server wird aktualisiert. Bitte gleich noch einmal versuchen.",
        diff_file_error = "Der Server konnte die Aktualisierung nicht vorbereiten.",
    },
}
