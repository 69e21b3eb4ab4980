using System.Globalization;

namespace Tesmira.Fishing;

/// <summary>The game shows all dates in Japan Standard Time, so that everybody in a live reads the same.</summary>
public static class DateTimeUtility
{
    private static readonly TimeSpan JstTimeSpan = TimeSpan.FromHours(9);

    public static DateTimeOffset UnixTimeStampToDateTime(long seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds);

    public static string GetJSTString(DateTimeOffset time, string timeFormat) =>
        time.ToOffset(JstTimeSpan).ToString(timeFormat, CultureInfo.InvariantCulture);

    public static string GetJSTString(long seconds, string timeFormat) => GetJSTString(UnixTimeStampToDateTime(seconds), timeFormat);

    public static string GetJSTStringWithTimeZone(DateTimeOffset time, string timeFormat) => GetJSTString(time, timeFormat) + "(JST)";

    public static string GetJSTStringWithTimeZone(long seconds, string timeFormat) => GetJSTString(seconds, timeFormat) + "(JST)";
}
