namespace Tesmira.Features;

/// <summary>One live in the list, with the faces of its owner and guests.</summary>
public sealed class LiveListCell : Component
{
    [Authored]
    private readonly SplitPortrait _portrait;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly TextGraphic _ownerName;

    [Authored]
    private readonly TextGraphic _liveType;

    [Authored]
    private readonly TextGraphic _viewCount;

    /// <summary>The tabs under which it shows.</summary>
    public HashSet<string> Categories { get; } = [];

    /// <summary>Null for a kind of section that has no cells.</summary>
    public static string? GetLiveTypeText(string type) =>
        type switch
        {
            "liveUser" => Localizer.GetString(Label.LiveListTypeUser),
            "liveOfficial" => Localizer.GetString(Label.LiveListTypeOfficial),
            "timetable" => Localizer.GetString(Label.LiveListTypeTimetable),
            _ => null,
        };

    public void Setup(Media media, string liveType)
    {
        _title.Text = media.Title;
        _ownerName.Text = media.OwnerStreamer.Nickname;
        _liveType.Text = liveType;
        _viewCount.Text = Localizer.GetFormattedString(Label.LiveViewCount, media.WatchCount);
        _portrait.ShowAsync([media.Thumbnail, .. media.Collab.Guests.Select(static guest => guest.IconUrl)]).Forget();
    }
}
