-- Settings of the client. An update can bring newer ones. What is left out is off, or stays as the
-- client has it.

ConfigTable = {
    check_md5 = 1, -- of downloaded files
    log_by_stream_write = 1, -- into the log file of this run
    m_log_to_xcode_logcat = 1, -- and onto the console
    upload_engine_error = 1, -- the engine's own errors go there too
    upload_lua_error = 1, -- each error of the log goes to the studio, once in a run
    open_lua_print = "1",
    sdf_baseline_correction = 12, -- what font_writer's tables are made for

    PrintModule = {
        out_to_file = 1,
        error_printer = 1, -- the scripts' errors pop up, as testers want it
    },
    EngineModule = {
        force_default_font_name = "",
        label_standard_char = ")_-",
        atlas_min_cache = 60, -- seconds that pictures stay which nobody shows
        atlas_max_cache = 180,
        icon_cache = 5,
        http_thread = 2,
        max_download_thread_count = 4,
        temp_remain_list_update_per_file = 50,
    },
}
