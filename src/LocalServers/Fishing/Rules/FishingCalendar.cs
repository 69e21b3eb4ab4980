namespace Tesmira.LocalServers;

/// <summary>The game shows its dates in Japan's time, so days begin at midnight there. A season is a quarter of the year.</summary>
internal static class FishingCalendar
{
    private static readonly DateTimeOffset Epoch = new(2020, 1, 1, 0, 0, 0, TimeSpan.FromHours(9));

    public static int DayOf(DateTimeOffset time) => (int)Math.Floor((time - Epoch).TotalDays);

    public static DateTimeOffset StartOfDay(int day) => Epoch.AddDays(day);

    public static int SeasonOf(DateTimeOffset time)
    {
        var local = time.ToOffset(Epoch.Offset);
        return (local.Year - Epoch.Year) * 4 + (local.Month - 1) / 3 + 1;
    }

    public static DateTimeOffset StartOfSeason(int season) => Epoch.AddMonths(3 * (season - 1));

    public static string NameKeyOfSeason(int season) => $"season_name_{(StartOfSeason(season).Month + 2) / 3}";
}
