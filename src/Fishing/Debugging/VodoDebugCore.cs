namespace Tesmira.Fishing;

/// <summary>The game server that developers may choose for a session.</summary>
public static class VodoDebugCore
{
    public const string DgsConnectAutoRunKey = "vodo_debug_dgs_auto_run";
    public const string DgsBotMatchingAutoRunKey = "vodo_debug_dgs_matching_bot_auto_run";

    public static (string HostName, int Port) GetDgsConnectParamIfNeed() =>
        (App.Preferences.Get("vodo_debug_dgs_hostname", "localhost"), App.Preferences.Get("vodo_debug_dgs_port", 60020));
}
