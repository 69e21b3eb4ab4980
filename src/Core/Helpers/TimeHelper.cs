using System.Globalization;

namespace Tesmira.Core;

/// <summary>Timestamps for requests.</summary>
public sealed class TimeHelper
{
    /// <summary>Whole seconds since 1970.</summary>
    public long GetUnixTimestamp() => DateTimeOffset.UtcNow.ToUnixTimeSeconds();
}

public static class DateUtil
{
    /// <summary>The date's local time as servers expect it: not converted to UTC, though it ends with "Z".</summary>
    public static string ToIso8601String(DateTimeOffset date) => date.ToString("yyyy-MM-dd'T'HH:mm:ss'Z'", CultureInfo.InvariantCulture);
}
