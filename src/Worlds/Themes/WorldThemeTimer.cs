namespace Tesmira.Worlds;

/// <summary>Themes follow the device's local time. Time zones differ by multiples of a theme's period, so all devices count down alike.</summary>
public sealed class WorldThemeTimer(int themeChangeSeconds, int themeIndex, Func<DateTime> now)
{
    private const int CountDownSeconds = 10;

    private bool _hasCountedDown;

    /// <summary>How long the current theme still lasts.</summary>
    public int Seconds { get; private set; } = int.MaxValue;

    /// <summary>Since 1970, by the device's own clock and time zone.</summary>
    private long LocalSeconds => (long)(now() - DateTime.UnixEpoch).TotalSeconds;

    /// <summary>The owner's id shifts the order, so that not all lives show the same theme.</summary>
    public int CalcCurrentThemeIndex(string ownerPumloId, int themeCount) =>
        (int)((ownerPumloId.FirstOrDefault() + LocalSeconds / themeChangeSeconds) % themeCount);

    /// <summary>Call it once a second. True when the countdown begins. Its seconds don't follow the clock, so that none is skipped.</summary>
    public bool Tick(int currentThemeIndex)
    {
        if (currentThemeIndex != themeIndex || Seconds > CountDownSeconds)
        {
            Seconds = themeChangeSeconds - (int)(LocalSeconds % themeChangeSeconds);
            _hasCountedDown = false;
        }
        else
            Seconds = Math.Max(0, Seconds - 1);
        themeIndex = currentThemeIndex;
        if (Seconds != CountDownSeconds || _hasCountedDown)
            return false;

        _hasCountedDown = true;
        return true;
    }
}
