namespace Tesmira.Fishing;

/// <summary>One banner. Its times are Unix seconds.</summary>
public sealed class BannerList(int bannerId, string? imageUrl, int action, int priority, long startTime, long endTime)
{
    public int BannerId { get; set; } = bannerId;

    /// <summary>A file name on the image server.</summary>
    public string? ImageUrl { get; set; } = imageUrl;

    /// <summary>What a tap opens: 1 the coin screen, 2 the medal shop, 3 invitations, 4 rankings, 5 a web page.</summary>
    public int Action { get; set; } = action;
    public int Priority { get; set; } = priority;
    public long StartTime { get; set; } = startTime;
    public long EndTime { get; set; } = endTime;
    public long RemainTimeMillisec { get; set; }

    public TimeSpan GetRemainToEndTimeOnServer() => TimeSpan.FromMilliseconds(RemainTimeMillisec);

    /// <summary>Counted from the moment of this call.</summary>
    public DateTime GetEndTimeOnServer() => ObservableSystem.DefaultTimeProvider.GetLocalNow().DateTime + GetRemainToEndTimeOnServer();
}
