-- The client runs this file when `PlatformSDK:ReStartResourceUpdate` has updated the running game, and
-- then calls `ReConnectSuccess`. From now on `require` reads each script anew: ask it here for those
-- that fill a global table, and so take the place of the old. All others wait for the next start.

VLog.Log("The game is up to date again")
