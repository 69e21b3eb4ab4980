/*
 * Shows one leaderboard entry, and is reused for each refresh. ShowLoadingView makes the row
 * visible with its spinner, then Setup ends the loading and either fills the row or hides it.
 * SetScore changes the score alone, so a newer total can appear between refreshes.
 */
using System.Globalization;

namespace Tesmira.MiniGames.ZadovadoduVar;

/// <summary>A row of the leaderboard. The first three have a medal.</summary>
public sealed class RankingItemView : Component
{
    [Authored]
    private readonly WebPicture _icon;

    [Authored]
    private readonly Image _medal;

    [Authored]
    private readonly List<Color> _medalColors = [];

    [Authored]
    private readonly TextGraphic _rankText;

    [Authored]
    private readonly TextGraphic _nicknameText;

    [Authored]
    private readonly TextGraphic _scoreText;

    [Authored]
    private readonly PlaceholderLoadingView _loadingView;

    public void SetScore(string score) => _scoreText.Text = score;

    public void ShowLoadingView()
    {
        _loadingView.Owner.Active = true;
        Owner.Active = true;
    }

    /// <summary>Without an entry the row is hidden.</summary>
    public void Setup(LeaderboardEntryString? entry)
    {
        Owner.Active = entry is not null;
        _loadingView.Owner.Active = false;
        if (entry is null)
            return;
        // Ranks count from 1, list indexes from 0: rank 1 takes colour 0. A rank beyond the list
        // gets the default colour instead of an exception.
        _medal.Color = _medalColors.ElementAtOrDefault(entry.Rank - 1);
        _rankText.Text = entry.Rank.ToString(CultureInfo.InvariantCulture);
        _nicknameText.Text = entry.Player.Nickname;
        _scoreText.Text = entry.Score;
        _icon.Show(entry.Player.IconUrl);
    }
}
