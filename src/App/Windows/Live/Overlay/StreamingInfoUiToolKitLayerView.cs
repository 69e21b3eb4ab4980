namespace Tesmira.Features;

/// <summary>The live's owner and guests, its title, and its numbers of likes and views.</summary>
public sealed class StreamingInfoUiToolKitLayerView : Component
{
    private const float SecondsToRead = 3;

    [Authored]
    private readonly SplitPortrait _userIcon;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly Button _pending;

    [Authored]
    private readonly TextGraphic _pendingText;

    [Authored]
    private readonly TextGraphic _userName;

    [Authored]
    private readonly SceneObject _heart;

    [Authored]
    private readonly TextGraphic _likeCount;

    [Authored]
    private readonly TextGraphic _viewCount;

    private IReadOnlyList<CollabRequest> _requests = [];
    private bool _saysWhen;

    /// <summary>Emits when the owner taps the words about who waits.</summary>
    public Observable<Unit> OnPendingTapped => _pending.Clicked;

    public void UpdateTitle(string title) => _title.Text = title;

    /// <summary>Shows who waits, or how many do, for an answer to their request to join, in place of the title.</summary>
    public void UpdateRequests(IReadOnlyList<CollabRequest> requests)
    {
        _requests = requests;
        _pending.Owner.Active = requests.Count > 0;
        _title.Owner.Active = !_pending.Owner.Active;
        _pendingText.Text =
            _saysWhen ? Localizer.GetString(Label.CollabRequestLater)
            : requests is [var only] ? Localizer.GetFormattedString(Label.CollabRequestPending, only.Nickname)
            : Localizer.GetFormattedString(Label.CollabRequestsPending, requests.Count);
    }

    /// <summary>Tells for a moment, in the same place, that the owner can answer once the round, fight or battle is over.</summary>
    public async Task SayWhenAsync()
    {
        _saysWhen = true;
        UpdateRequests(_requests);
        await App.Frame.Delay(SecondsToRead, Lifetime);
        _saysWhen = false;
        UpdateRequests(_requests);
    }

    public void UpdateUserName(string userName) => _userName.Text = userName;

    public void UpdateLikeCount(int count)
    {
        _likeCount.Text = count.ToString("N0", Localizer.Culture);
        _heart.KillTweens();
        _heart.LocalScale = Vector3.One;
        _heart.PunchScale(new Vector3(0.4f), 0.4f, swings: 1);
    }

    public void UpdateViewCount(int count) => _viewCount.Text = Localizer.GetFormattedString(Label.LiveViewCount, count);

    /// <param name="icons">The owner's first, then those of the guests.</param>
    public Task UpdateUserIconAsync(IReadOnlyList<string> icons) => _userIcon.ShowAsync(icons);
}
