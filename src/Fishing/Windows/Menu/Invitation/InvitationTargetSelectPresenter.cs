/*
 * Lets the player invite people from a paged list with one tab for friends and one for viewers.
 * SwitchTab empties the list and starts the first page, UpdateInvitationList adds what it
 * receives, and OnUpdate asks for the next page as the end comes near. The tabs share _candidates,
 * _offset and _canLoadMore, and the token from _listCts ties each request to the list it was made
 * for. Rows report a press to OnPressInvite, which sends the invitation through InvitationManager.
 */
namespace Tesmira.Fishing;

/// <param name="IsReturnToPreview">The header's button goes back to the previous screen instead of closing the stack.</param>
public readonly record struct InvitationTargetSelectBindData(bool IsReturnToPreview);

/// <summary>Friends and viewers who can be invited, in two tabs, read page by page.</summary>
public sealed class InvitationTargetSelectPresenter : ModalManagePresenterBase
{
    private const int PageSize = 50;

    /// <summary>The next page is requested when the end of the list is this many rows away.</summary>
    private const int PagingMargin = 16;

    [Inject]
    private readonly DownloadImageManager _images;

    [Inject]
    private readonly InvitationManager _invitationManager;

    [Inject]
    private readonly MedalShower _medalShower;

    [Authored]
    private readonly RowList _candidateList;

    [Authored]
    private readonly GameButton _tabFollower;

    [Authored]
    private readonly GameButton _tabAudience;

    [Authored]
    private readonly TextGraphic _invitationCount;

    [Authored]
    private readonly CanvasGroup _nonTarget;

    [Authored]
    private readonly TextGraphic _nonTargetText;

    [Authored]
    private readonly Balloon _invitationBalloon;

    [Authored]
    private readonly InvitationRewardUIPresenter _invitationRewards;

    /// <summary>
    /// The rows read this list by index, so each change of its length has to be followed by
    /// RowList.Show.
    /// </summary>
    private readonly List<UserInvitationListData> _candidates = [];
    private InvitationTargetType _type;
    /// <summary>
    /// Renewed with every SwitchTab; its token serves all the page requests of the current list.
    /// </summary>
    private CancellationTokenSource? _listCts;
    private bool _isReturnToPreview;
    /// <summary>
    /// False while a page is loading, and also after a page that brought nobody new, which ends the
    /// paging.
    /// </summary>
    private bool _canLoadMore;
    /// <summary>
    /// Moves on by whole pages, 0, 50, 100, however many candidates arrive or are filtered out.
    /// </summary>
    private int _offset;

    public override string DisplayName => GameLocalizer.GetString("common_label_invitation");

    public override Task OnPressHeadersButton(object? bindData) => _isReturnToPreview ? base.OnPressHeadersButton(bindData) : CloseStack();

    public override void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _listCts);

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        // Missing bind data, or data of another type, counts as false, and the header's button
        // then closes the stack.
        _isReturnToPreview = modalBindData.BindData is InvitationTargetSelectBindData { IsReturnToPreview: true };
        // Not awaited: the balloon waits for the screen to arrive, and the list mustn't wait for
        // the balloon.
        _invitationBalloon.PopUpWhen(() => IsVisible && !IsBusy, _invitationManager.RewardMessage).Forget();
        _candidateList.Bind<InvitationTargetSelectNode>(
            (row, index) => row.SetupDisplayData(_candidates[index], _images),
            row => row.OnPressInvite.Subscribe(target => OnPressInvite(target).Forget()).AddTo(row)
        );
        _invitationManager
            .RemainingInvitationNumber.Subscribe(left => _invitationCount.Text = $"({left}/{_invitationManager.MaxInvitationNumber})")
            .AddTo(this);
        _invitationManager.OnInvitedUser.Where(static medals => medals > 0).Subscribe(_ => PlayMedalShower()).AddTo(this);
        // A tap on the tab that is already open isn't filtered out; it loads that list again from
        // the top.
        _tabFollower
            .Taps(IsPlayer, throttle: 1)
            .Select(static _ => InvitationTargetType.MutualFollowers)
            .Merge(_tabAudience.Taps(IsPlayer, throttle: 1).Select(static _ => InvitationTargetType.Audience))
            .Do(_ => SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01))
            .Subscribe(SwitchTab)
            .AddTo(this);
        // Comes after Bind, because it already shows the list.
        SwitchTab(InvitationTargetType.MutualFollowers);
        _invitationRewards.OnInitialize().Forget();
        return Task.CompletedTask;
    }

    protected override void OnUpdate()
    {
        // With 50 candidates loaded, the next page is requested once row 34 is visible. The token
        // source exists by then, since _canLoadMore becomes true only after SwitchTab has created
        // it.
        if (_canLoadMore && _candidateList.LastVisible >= _candidates.Count - PagingMargin)
            UpdateInvitationList(_listCts!.Token).Forget();
    }

    /// <summary>Drops a page of the previous list that is still loading.</summary>
    private void SwitchTab(InvitationTargetType type)
    {
        _type = type;
        _offset = 0;
        _tabFollower.Owner.Find("On")!.Active = type == InvitationTargetType.MutualFollowers;
        _tabAudience.Owner.Find("On")!.Active = type == InvitationTargetType.Audience;
        _candidates.Clear();
        _candidateList.Show(0, fromTop: true);
        // Only the response tells whether the list is empty.
        ShowNonTarget(false);
        // UpdateInvitationList reads _type and _offset as it starts, so both have to be set before
        // this call.
        UpdateInvitationList(CancellationTokenSourceHelper.Recreate(ref _listCts)).Forget();
    }

    private async Task UpdateInvitationList(CancellationToken cancel)
    {
        // Cleared before the first await, or OnUpdate would request the same page again in the
        // next frame.
        _canLoadMore = false;
        // WaitAsync ends the wait on cancellation even if the request itself takes longer to stop.
        var page = await _invitationManager.GetUserInvitationList(_type, _offset, PageSize, cancel).WaitAsync(cancel);
        var known = _candidates.Count;
        var players = PlayerManager.GetAllPlayersPumloIds();
        foreach (var candidate in page.Candidates(_type))
        {
            var isOwner = _type == InvitationTargetType.Audience && candidate.Uid == PlayerManager.GetHostVodoPumloId();
            // Keeps a true from the server and adds those who are playing right now, so that their
            // row shows the mark and not the button.
            candidate.IsPlayed |= players.Contains(candidate.Uid!);
            // Compared by Uid, because pages can overlap when the list on the server changes
            // between two requests.
            if (!isOwner && !_candidates.Exists(other => other.Uid == candidate.Uid))
                _candidates.Add(candidate);
        }
        _offset += PageSize;
        // A page with 3 new people keeps the paging going, and the next one, if it adds nobody,
        // stops it.
        _canLoadMore = _candidates.Count > known;
        _candidateList.Show(_candidates.Count);
        _nonTargetText.Localize(_type == InvitationTargetType.Audience ? "common_label_no_one_to_invite" : "common_label_no_friends_to_invite");
        ShowNonTarget(_candidates.Count == 0);
    }

    private void ShowNonTarget(bool isShown)
    {
        // The response can come within the 0.3 seconds of the fade that SwitchTab started, and the
        // two fades would then work against each other.
        _nonTarget.KillTweens();
        _nonTarget.FadeTo(isShown ? 1 : 0, 0.3f);
    }

    /// <summary>Marks the row at once, so that the invitation can't be sent twice. If the server refuses it, the list is loaded again.</summary>
    private async Task OnPressInvite(UserInvitationListData target)
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
        target.IsInvited = true;
        _candidateList.Show(_candidates.Count);
        // Kept from before the await, because the player may have changed tabs by the time the
        // answer comes.
        var type = _type;
        // Only an explicit refusal counts as a failure; a null response leaves the row marked.
        if (await _invitationManager.PostUserInvitationSend(target.Uid!, type) is not { Success: false })
            return;
        // Loads the list anew, which replaces the candidate marked as invited above with the
        // server's state.
        void Refresh() => SwitchTab(type);
        await OpenCommonDialog(
            GameLocalizer.GetString("error_message_title_api"),
            GameLocalizer.GetString("invitation_message_send_faild"),
            false,
            DialogSize.Small,
            DialogButtonPattern.OneButton,
            [Refresh],
            closeCallBack: Refresh
        );
    }

    private void PlayMedalShower()
    {
        SoundManager.PlaySE(VodoSoundNames.SeResultMedal02);
        _medalShower.Play(static stage => stage.MedalWithdrawalInInvited);
    }
}

/// <summary>A candidate, with the button that invites them or the mark that they need no invitation.</summary>
public sealed class InvitationTargetSelectNode : PersonRow
{
    [Authored]
    private readonly GameButton _buttonInvite;

    [Authored]
    private readonly SceneObject _authorized;

    [Authored]
    private readonly TextGraphic _authorizedText;

    private UserInvitationListData _candidate = null!;

    /// <summary>
    /// Reads _candidate at the time of the tap, so a row that has been filled again reports the
    /// person it shows now.
    /// </summary>
    public Observable<UserInvitationListData> OnPressInvite => _buttonInvite.Taps(throttle: 1).Select(_ => _candidate);

    public void SetupDisplayData(UserInvitationListData candidate, DownloadImageManager images)
    {
        ShowPerson(candidate.Nickname, candidate.IconUrl, images);
        _candidate = candidate;
        _authorized.Active = candidate.IsPlayed || candidate.IsInvited;
        // Exactly one of the mark and the button is visible.
        _buttonInvite.Owner.Active = !_authorized.Active;
        // For someone both invited and already playing, the text for the invitation wins.
        _authorizedText.Localize(candidate.IsInvited ? "common_ui_invited" : "common_ui_already_plays");
    }
}
