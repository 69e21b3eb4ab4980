namespace Tesmira.Features;

/// <summary>Drives the rank box: a new score rolls in from below, and while ranks are counted a message scrolls through it.</summary>
public sealed class LiveWindowRankScoreUIService
{
    private const float SideScrollDuration = 1.5f;
    private const float UpScrollDuration = 0.125f;
    private const float FadeDuration = 0.35f;
    private const float UiWidthWhenAggregating = 60;
    private const float DefaultSideScrollDistance = 50;

    /// <summary>A message with more characters scrolls by a distance that grows with it.</summary>
    private const int AggregatingMessageLimit = 10;

    private const float ScrollDistancePerCharacter = 5;

    /// <summary>Short enough that the box is never empty.</summary>
    private const float UpScrollDistance = 8;

    private UserRank? _shown;

    public static bool IsRankEnabled(UserRank? userRank) => userRank is { IsEnabled: true };

    /// <summary>Shortens a score to four digits at most. It never rounds up. In German, "1,270" would be little more than 1.</summary>
    public static string FormatRankScore(long score) =>
        score switch
        {
            < 1_000 => score.ToString(Localizer.Culture),
            < 10_000 => score.ToString("N0", Localizer.Culture),
            < 1_000_000 => Shorten(score, 1_000) + "K",
            < 1_000_000_000 => Shorten(score, 1_000_000) + "M",
            < 1_000_000_000_000 => Shorten(score, 1_000_000_000) + "B",
            _ => Shorten(999_900_000_000, 1_000_000_000) + "B",
        };

    public bool IsUiSideScrollAnimationPlaying() => _shown is { IsAggregating: true };

    /// <summary>A new animation replaces the running one; all of them end with the view.</summary>
    public void UpdateRankScoreUI(UserRank? userRank, LiveControlUiToolKitLayerView view)
    {
        view.RankInfo.Owner.Active = IsRankEnabled(userRank);
        var wasAggregating = IsUiSideScrollAnimationPlaying();
        if (userRank is not { IsEnabled: true } || userRank == _shown || (wasAggregating && userRank.IsAggregating))
            return;

        _shown = userRank;
        var label = view.RankScoreLabel;
        var rect = label.Owner.Rect;
        var text = userRank.IsAggregating ? Localizer.GetString(Label.LiveRankAggregating) : FormatRankScore(userRank.Score);
        label.KillTweens();
        view.SetRankInfoWidth(userRank.IsAggregating ? UiWidthWhenAggregating : label.LayoutOf(text).Size.X);
        if (wasAggregating || userRank.IsAggregating)
            label.FadeTo(0, FadeDuration).With(Ease.Linear).Then(FadeIn);
        else
            RollIn();

        Tween Move(Vector2 from, Vector2 to, float seconds) =>
            Tween.Value(0, 1, seconds, part => rect.Position = Vector2.Lerp(from, to, part)).With(Ease.Linear).BoundTo(label);

        void RollIn()
        {
            label.Text = text;
            label.Alpha = 1;
            rect.Position = new(0, -UpScrollDistance);
            Move(rect.Position, default, UpScrollDuration);
        }

        void FadeIn()
        {
            label.Text = text;
            rect.Position = default;
            var fade = label.FadeTo(1, FadeDuration).With(Ease.Linear);
            var right = new Vector2(text.Length > AggregatingMessageLimit ? ScrollDistancePerCharacter * text.Length : DefaultSideScrollDistance, 0);
            if (userRank.IsAggregating)
                fade.Then(() => Move(default, -right, SideScrollDuration).Then(() => Move(right, -right, 2 * SideScrollDuration).Repeat(-1)));
        }
    }

    private static string Shorten(long score, long unit) => (score / (unit / 10) / 10m).ToString("0.#", Localizer.Culture);
}
