namespace Tesmira.Fishing;

/// <summary>The device's date, advanced by the app's own clock so that a test can step it.</summary>
public static class GameClock
{
    private static readonly AppLocal<DateTime> Start = new(() => DateTime.Now.AddSeconds(-App.Time.Real));

    public static DateTime Now => Start.Value.AddSeconds(App.Time.Real);
}
