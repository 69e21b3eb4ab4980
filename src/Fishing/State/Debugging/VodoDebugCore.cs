using System.Globalization;

namespace Tesmira.Fishing;

/// <summary>What developers may change about a session: its game server and the server's clock.</summary>
public sealed class VodoDebugCore(VodoAPIAdapter apiAdapter, AppDataHolder appDataHolder, DebugUIBase messages)
{
    public const string DgsConnectAutoRunKey = "vodo_debug_dgs_auto_run";
    public const string DgsBotMatchingAutoRunKey = "vodo_debug_dgs_matching_bot_auto_run";

    // Both are Unix seconds.
    private const long FirstSeasonOpens = 1680069600;
    private const int InFirstSeason = 1680102000;

    public static (string HostName, int Port) GetDgsConnectParamIfNeed() =>
        (App.Preferences.Get("vodo_debug_dgs_hostname", "localhost"), App.Preferences.Get("vodo_debug_dgs_port", 60020));

    /// <summary>Moves the server's clock into the first season if it is set to an earlier time.</summary>
    public async Task SetDebugTimeIfNeed()
    {
        if (
            appDataHolder.NativeConfiguration.Environment == DeploymentTarget.Production
            || (await apiAdapter.GetTimeByDebug()).CurrentTime >= FirstSeasonOpens
        )
            return;
        await apiAdapter.SetTimeByDebug(InFirstSeason, "");
        messages.QueueMessage(
            "時間変更しました！" + DateTimeOffset.FromUnixTimeSeconds(InFirstSeason).ToString("yyyy/MM/dd HH:mm:ss", CultureInfo.InvariantCulture)
        );
    }
}
