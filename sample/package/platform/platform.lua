-- What was installed, and whom it asks what to do. The client reads this file before anything else;
-- updates never change it.

-- `./run` starts the services of the studio on this machine and names them here.
local studio = os.getenv("STUDIO_URL") or "http://127.0.0.1:8080"

PlatformTable = {
    common = {
        ditch_name = "sample", -- who sells this package
        sdk_version = "1.0",
        login_mode = 0,

        -- The launch configuration services: the second is asked when the first one is slow.
        config_url = studio .. "/config.php",
        config_url2 = studio .. "/config.php",
        plat_url_device_static = studio .. "/events", -- hears how far the start has come

        play_res_download = 1, -- the package lacks what "later.json" names: it comes in the game

        -- 1 while a store looks at the game: it then asks nobody and shows what is in the package.
        -- `./run --update=0` does the same.
        is_ios_shenhe = 0,
        plat_url = studio,
    },
}
