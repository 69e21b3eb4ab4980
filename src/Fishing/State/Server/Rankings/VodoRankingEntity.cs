namespace Tesmira.Fishing;

/// <summary>One row of a ranking, whichever server keeps it.</summary>
public sealed class VodoRankingEntity
{
    public int Rank { get; set; }
    public long Score { get; set; }
    public string? NickName { get; set; }
    public string? IconUrl { get; set; }
    public string? PumloId { get; set; }

    /// <summary>The row's vertical position in the list.</summary>
    public float PosY { get; set; }
}

/// <summary>The period of a ranking, in Unix seconds.</summary>
public sealed class VodoRankingInfoEntity(RankingInfo info)
{
    private const string TimeFormat = "yyyy/M/d H:mm";

    public string? RankingType { get; } = info.RankingType;
    public long DispStartTime { get; } = info.DispStartTime;
    public long DispEndTime { get; } = info.DispEndTime;
    public long StartTime { get; } = info.StartTime;
    public long EndTime { get; } = info.EndTime;
    public bool IsDisp { get; } = info.IsDisp;
    public bool IsRegist { get; } = info.IsRegist;

    public string GetOpenPeriodText() =>
        $"{DateTimeUtility.GetJSTStringWithTimeZone(StartTime, TimeFormat)} ~ {DateTimeUtility.GetJSTStringWithTimeZone(EndTime, TimeFormat)}";
}
