using System.Globalization;

namespace Tesmira.MiniGames.ZadovadoduVar;

/// <summary>The ten best totals and, for a live's owner who isn't among them, their own.</summary>
public sealed class RankingView : Component
{
    private const int PageSize = 10;

    /// <summary>How long after an answer the open list is brought up to date.</summary>
    private const float SecondsToRefresh = 5;

    [Authored]
    private readonly CanvasGroup _canvasGroup;

    [Authored]
    private readonly RankingItemView _myRecordView;

    [Authored]
    private readonly SceneObject _recordViewRoot;

    /// <summary>Says why there is no list.</summary>
    [Authored]
    private readonly TextGraphic _noteText;

    [Inject]
    private readonly MultiGameLeaderboardService _leaderboard;

    private Vector2 _fullSize;
    private BigInteger _total;

    /// <summary>That of the live's owner, if it is in the list.</summary>
    private RankingItemView? _ownersRow;

    /// <summary>True from the end of its fade-in to the end of its fade-out.</summary>
    public bool Enable { get; private set; }

    public void Show(float duration)
    {
        _canvasGroup.KillTweens();
        _canvasGroup
            .FadeTo(1, duration)
            .Then(() =>
            {
                Enable = true;
                _canvasGroup.TakesTouches = true;
            });
    }

    public void Hide(float duration)
    {
        _canvasGroup.KillTweens();
        _canvasGroup.TakesTouches = false;
        _canvasGroup.FadeTo(0, duration).Then(() => Enable = false);
    }

    /// <summary>This live's total, which the server's list only follows now and then.</summary>
    public void SetTotal(BigInteger total)
    {
        _total = total;
        if (_ownersRow != null)
            _ownersRow.SetScore(total.ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Loads the list, and keeps it up to date until the panel is hidden.</summary>
    public async Task Setup(int gameId, LiveGamingMedia media, string rankingKey, bool showMyRecord)
    {
        // A late answer to an earlier opening must not replace this one's list.
        var cancel = this.AcquireExclusiveToken();
        foreach (var item in _recordViewRoot.Children)
            item.Require<RankingItemView>().ShowLoadingView();
        _noteText.Owner.Active = false;
        if (showMyRecord)
            _myRecordView.ShowLoadingView();
        FitList();
        do
        {
            await RefreshAsync(gameId, media, rankingKey, showMyRecord, cancel);
            await App.Frame.Delay(SecondsToRefresh, cancel);
        } while (Enable);
    }

    protected override void OnCreate() => _fullSize = Owner.Rect.SizeDelta;

    private async Task RefreshAsync(int gameId, LiveGamingMedia media, string rankingKey, bool showMyRecord, CancellationToken cancel)
    {
        var mediaId = media.MediaId;
        var total = _total.ToString(CultureInfo.InvariantCulture);
        var own = showMyRecord ? await _leaderboard.UpdateScoreStringAsync(gameId, mediaId, rankingKey, total, cancel) : null;
        var count = Math.Min(await _leaderboard.GetLeaderboardCountAsync(gameId, mediaId, rankingKey, cancel), PageSize);
        var entries = count < 0 ? null : await _leaderboard.GetLeaderboardEntriesStringAsync(gameId, mediaId, rankingKey, count, 0, cancel);
        var owner = media.OwnerStreamer;
        _ownersRow = null;
        foreach (var (index, item) in _recordViewRoot.Children.Index())
        {
            var entry = entries?.ElementAtOrDefault(index);
            var row = item.Require<RankingItemView>();
            row.Setup(entry);
            // The list tells no ids, and others may have the same name.
            if (_ownersRow == null && (entry?.Player.Nickname, entry?.Player.IconUrl) == (owner.Nickname, owner.IconUrl))
                _ownersRow = row;
        }
        SetTotal(_total);
        _myRecordView.Setup(entries?.Contains(own) == true ? null : own);
        _noteText.Text = Localizer.GetString(entries is null ? Label.ServerErrorErrorRetryMessage : Label.MascotTapRankingEmpty);
        _noteText.Owner.Active = entries is not { Length: > 0 } && !_myRecordView.Owner.Active;
        FitList();
    }

    /// <summary>Shrinks the panel to the length of its list, because it covers the avatar.</summary>
    private void FitList()
    {
        // Without a list, the note takes the place of the owner's record.
        var rows = _noteText.Owner.Active ? _recordViewRoot.Children : _recordViewRoot.Children.Append(_myRecordView.Owner);
        var spare = rows.Where(static row => !row.Active).Sum(static row => row.Rect.SizeDelta.Y);
        Owner.Rect.SizeDelta = _fullSize - new Vector2(0, spare);
    }
}
