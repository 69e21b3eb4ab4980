using System.Net.Http;
using Media = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media;

namespace Tesmira.Desktop;

/// <summary>The controls over the stage while the user watches a live: its status, the chat, likes, gifts, joining and leaving.</summary>
internal sealed partial class LiveViewer : HostScreen
{
    [Authored]
    private readonly Button _info;

    [Authored]
    private readonly SceneObject _facesPlace;

    [Authored]
    private readonly ObjectTemplate _faces;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly TextGraphic _userName;

    [Authored]
    private readonly TextGraphic _likeCount;

    [Authored]
    private readonly TextGraphic _viewCount;

    [Authored]
    private readonly SceneObject _onAirBadge;

    /// <summary>Shown while the owner's program has gone. The live goes on for some minutes, in which they can come back.</summary>
    [Authored]
    private readonly SceneObject _away;

    [Authored]
    private readonly TextGraphic _awayText;

    [Authored]
    private readonly SceneObject _heart;

    [Authored]
    private readonly Button _likeButton;

    [Authored]
    private readonly RisingHeart _risingHeart;

    [Authored]
    private readonly Button _giftButton;

    [Authored]
    private readonly Button _closeButton;

    /// <summary>Opens the volume of a world's videos. A user with an avatar in the world has this among the world's own controls.</summary>
    [Authored]
    private readonly Button _settingsButton;

    /// <summary>For whoever has an avatar in the world, to keep a picture of themselves and their friends.</summary>
    [Authored]
    private readonly Button _cameraButton;

    [Authored]
    private readonly LiveVideoView _video;

    [Authored]
    private readonly SceneObject _chatPlace;

    [Authored]
    private readonly ObjectTemplate _chat;

    /// <summary>0 while nothing is watched.</summary>
    private int _mediaId;
    private Api.LiveStatusGetResponse? _status;

    /// <summary>The view takes a moment to close, while further statuses say the same.</summary>
    private bool _hasEnded;
    private long _likes;
    private CancellationTokenSource? _watching;
    private bool _isSilenced;

    /// <summary>Whether others would miss the user: a guest, or somebody in a world. A mere viewer can come back with a tap.</summary>
    public bool IsAmongOthers => _mediaId != 0 && (IsInWorld || IsGuest);

    /// <summary>Whether the user's avatar is in the live's world.</summary>
    private bool IsInWorld { get; set; }

    private LiveGameUiType UiType => (LiveGameUiType)(_status?.LiveGame?.UiType ?? 0);

    private static Container View => MainInstaller.View;

    public override void Install()
    {
        Owner.Require<BackKeyTarget>().IsOfPlace = true;
        Host.WindowOpened.Where(_ => _mediaId == 0 && ClientRenderingViewerLaunchOption.MatchType(Host.LaunchOption))
            .Subscribe(_ => Begin())
            .AddTo(this);
        Host.Get<LiveStatusPush>().Status.Where(_ => _mediaId != 0).Subscribe(ShowStatus).AddTo(this);
        On("VantorView", "Close", _ => EndAsync());
        On("Gesture", "NotifyConsecutiveTap", viewEvent => _mediaId == 0 ? Task.CompletedTask : LikeAsync(PointOf(viewEvent)));
        On(_likeButton, () => LikeAsync(_likeButton.Owner.Rect.OnScreen().Center));
        On(_info, () => Host.Get<StreamingDetails>().OpenAsync(_mediaId));
        On(_giftButton, static () => Host.Get<GiftSheet>().OpenAsync());
        On(_closeButton, () => Leave(asks: IsAmongOthers));
        On(_settingsButton, static () => Host.SendToView("SettingView", "Show"));
        On(_cameraButton, static () => Host.SendToView("Screenshot", "Take"));
        On("World", "NotifyMemberStatus", viewEvent => ShowWorldButtons(viewEvent.Flag("isMember")));
        InstallCollab();
    }

    /// <summary>The key may have been meant for a sheet that has just closed. So it asks every viewer.</summary>
    public override void Back() => Leave(asks: _status is not null);

    /// <summary>Makes a guest leave the stage when the program closes.</summary>
    public override Task LeaveOnQuitAsync() => EndAsync();

    private void Leave(bool asks)
    {
        if (asks)
            Host.Get<LeaveQuestion>().AskAsync(Label.LiveConfirmLeave, CloseView, _watching!.Token).Forget();
        else
            CloseView();
    }

    private static void CloseView() => Host.SendToView("VantorView", "RequestClose");

    private void Begin()
    {
        _mediaId = ClientRenderingViewerLaunchOption.GetMediaId(Host.LaunchOption);
        _status = null;
        _hasEnded = false;
        _likes = 0;
        ShowControls(false);
        Show();
        Owner.SiblingIndex = 0; // below every dialog
        var firstStatus = Host.Get<LiveStatusPush>().Status.FirstAsync(CancellationTokenSourceHelper.Recreate(ref _watching));
        Host.AwaitWithSpinnerAsync(firstStatus).Forget();
        Host.Get<LiveStatusPush>().Follow(_mediaId, isViewer: true);
        Host.Get<HostVoice>().Join($"live/{_mediaId}");
        Host.Get<LiveMusic>().Follow(_mediaId);
    }

    private Task EndAsync()
    {
        if (_mediaId == 0)
            return Task.CompletedTask;
        var left = _mediaId;
        _mediaId = 0;
        var leaving = _hasApplied || HasAsked ? LeaveWithViewAsync(left) : Task.CompletedTask;
        _matchedMediaId = 0;
        _hasApplied = false;
        CancellationTokenSourceHelper.SafeRelease(ref _watching);
        CancellationTokenSourceHelper.SafeRelease(ref _onStage);
        _chatPlace.DestroyChildren();
        _facesPlace.DestroyChildren();
        _video.Show("");
        Hide();
        return leaving;
    }

    private void ShowStatus(Api.LiveStatusGetResponse? status)
    {
        if (_hasEnded)
            return;
        if (status?.Media is not { } media || media.CloseTime.ToDateTimeOffset() < DateTimeOffset.UtcNow)
        {
            // Null if the live was already over when the user came.
            var seen = _status;
            _status = null;
            _hasEnded = true;
            // Whoever leaves for something else, such as a call, gets that.
            if (seen is null || Host.OpenNext is not null || Host.Get<IncomingCall>().IsJoining)
                Host.ShowToast(Localizer.GetString(Label.LiveWatchEnded));
            else
                Host.OpenNext = () => Host.Get<LiveFarewell>().OpenAsync(seen.Media.OwnerStreamer).Forget();
            CloseView();
            return;
        }
        if (!_info.Owner.Active)
        {
            ShowControls(true);
            View.Instantiate(_faces, _facesPlace);
            OpenChat(media, _watching!.Token);
        }
        _video.Show(media.BroadcastingMethod == Features.Media.BroadcastingMethodRtmp ? media.StreamingServer.ViewEndpoint : "");
        var previousCollab = _status?.Media.Collab;
        _status = status;
        _userName.Text = media.OwnerStreamer.Username;
        var guests = media.Collab?.Guests.Select(static guest => guest.IconUrl) ?? [];
        _facesPlace.GetBelow<SplitPortrait>()!.ShowAsync([media.OwnerStreamer.IconUrl, .. guests]).Forget();
        _title.Text = media.Title;
        _viewCount.Text = Localizer.GetFormattedString(Label.LiveViewCount, media.WatchCount);
        var isOwnerAway = media.State == Features.Media.StateOwnerAway;
        _onAirBadge.Active = !isOwnerAway;
        _away.Active = isOwnerAway;
        _awayText.Text = Localizer.GetFormattedString(Label.HostOwnerAway, media.OwnerStreamer.Username);
        ShowLikes(Math.Max(_likes, media.Likes));
        ShowCollab(previousCollab, media.Collab);
        ArrangeForGame(UiType);
        ShowWorldButtons(IsInWorld);
    }

    /// <summary>Until the live's first status arrives, only the close button is shown.</summary>
    private void ShowControls(bool isLive)
    {
        _info.Owner.Active = isLive;
        _likeButton.Owner.Active = isLive;
        _giftButton.Owner.Active = isLive;
        _away.Active = false;
        if (!isLive)
            foreach (var button in (Button[])[_joinButton, _waitingButton, _leaveButton, _guestMicButton, _settingsButton, _cameraButton])
                button.Owner.Active = false;
    }

    private void ShowWorldButtons(bool isInWorld)
    {
        IsInWorld = isInWorld;
        _settingsButton.Owner.Active = UiType == LiveGameUiType.UiType2 && !isInWorld;
        _cameraButton.Owner.Active = isInWorld;
    }

    /// <summary>
    /// During a game the comments move up, and the buttons of the right edge join the lowest row. A guest's are always there: games come and go, and nobody
    /// should miss the microphone for it.
    /// </summary>
    private void ArrangeForGame(LiveGameUiType uiType)
    {
        var list = _chatPlace.GetBelow<ChatUiToolKitLayerView>()!;
        var isPlaying = uiType != LiveGameUiType.Default;
        list.SetMode(
            uiType switch
            {
                LiveGameUiType.UiType1 => ChatUIType.TopMode,
                // Not while a gacha draw is revealed: a face is where the comments would be then, and the bottom is free of controls.
                LiveGameUiType.UiType2 when !View.Resolve<UIManager>().IsAvailableGachaCanvas => _status!.LiveGame.ServiceName
                == RoomService.ServiceName
                    ? ChatUIType.RoomMode
                    : ChatUIType.WorldMode,
                _ => ChatUIType.BottomMode,
            }
        );
        list.CommentField.WidthBesideButtons = isPlaying || IsGuest ? 187 : 291;
        foreach (var button in new[] { _joinButton, _waitingButton })
            button.Owner.Rect.Position = isPlaying ? new Vector2(-68, 16) : new Vector2(-16, 70);
    }

    private static Vector2 PointOf(HostEvent tap) =>
        new((float?)tap.Param["x"] * App.Screen.Width ?? 0, (float?)tap.Param["y"] * App.Screen.Height ?? 0);

    private void ShowLikes(long likes)
    {
        if (likes > _likes)
        {
            _heart.KillTweens();
            _heart.LocalScale = Vector3.One;
            _heart.PunchScale(new Vector3(0.4f), 0.4f, swings: 1);
        }
        _likes = likes;
        _likeCount.Text = Number(likes);
    }

    /// <summary>Applied locally at once, and taken back if the servers didn't receive it.</summary>
    private async Task LikeAsync(Vector2 tappedAt)
    {
        _risingHeart.RiseFrom(tappedAt);
        ShowLikes(_likes + 1);
        if (!await CallAsync("v1/live/like", new { mediaId = _mediaId }))
            ShowLikes(_likes - 1);
    }

    private void OpenChat(Media media, CancellationToken watching)
    {
        var list = View.Instantiate(_chat, _chatPlace).Require<ChatUiToolKitLayerView>();
        list.UpdateCommentSize((CommentSize.Type)View.Resolve<Preference>().GetInt(PreferenceKey.LiveSettingCommentSize));
        var socket = View.Resolve<ChatRepository>();
        var log = new ChatLog(() => _status?.IsModerator == true);
        Disposable
            .Combine(
                socket.OnReceiveData.Subscribe(log.Receive),
                log.Added.Subscribe(list.AddComment),
                log.Removed.Subscribe(list.RemoveComment),
                log.Replaced.Subscribe(list.ReplaceComment),
                log.Added.Where(static message => message is { ContentType: ChatContentType.Gift, IsResent: false })
                    .Subscribe(static message => LoadGift(message.GiftDetail.Id)),
                list.CommentField.OnCommentSendButtonTapped.Subscribe(comment => SendCommentAsync(comment, log, list.CommentField).Forget()),
                list.OnClickChatCell.Merge(list.OnLongTapChatCell)
                    .Where(static line => line.PumloId != "")
                    .Subscribe(line =>
                    {
                        if (_status?.IsModerator == true && line.PumloId != media.OwnerPumloId)
                            Host.Get<CommentMenu>().OpenForModerator(line, log.IsBanned(line.PumloId));
                        else
                            Host.Get<ViewerProfile>().IntroduceAsync(line.PumloId).Forget();
                    }),
                App.Frame.Watch(static () => View.Resolve<UIManager>().IsAvailableGachaCanvas).Skip(1).Subscribe(_ => ArrangeForGame(UiType)),
                App.Frame.Watch(() => log.IsBanned(Host.PumloId)).Subscribe(isSilenced => SetSilenced(isSilenced, list.CommentField)),
                App.UnsavedWork.ReportStep(() => new BegunComment(media.MediaId, list.CommentField.Text)),
                Disposable.Create(socket.Close)
            )
            .RegisterTo(watching);
        if (App.UnsavedWork.TakeUp<BegunComment>() is { } begun && begun.MediaId == media.MediaId)
            list.CommentField.RestoreUnsentComment(begun.Text);
        socket.Connect(media.CommentServer.EndpointUrl);
    }

    /// <summary>Begun only when the gift is on the owner's stage, the load would keep it from whoever paid for it for seconds.</summary>
    private static void LoadGift(int id)
    {
        var gifts = View.Resolve<GiftManagerService>().GiftManager;
        if (gifts != null)
            gifts.FindGiftById(id, gifts.GetGiftManagerSpawnCancelToken()).Forget();
    }

    /// <summary>Silenced users can neither comment nor join.</summary>
    private void SetSilenced(bool isSilenced, CommentField field)
    {
        _isSilenced = isSilenced;
        field.SetSilenced(isSilenced);
        ShowJoinButton();
    }

    /// <summary>A command is for the user's own view, and nobody else reads it.</summary>
    private async Task SendCommentAsync(string comment, ChatLog log, CommentField field)
    {
        if (CommentCommandService.IsCommand(comment) && View.Resolve<CommentCommandService>().EvaluateCommand(comment, isViewer: true))
            return;
        var mediaId = $"{_mediaId}";
        var response = await log.PostAsync(
            comment,
            async () => await Host.TryCallAsUserAsync("v1/live/comment", new { comment, mediaId }, static _ => true, Lifetime),
            Lifetime
        );
        if (response.Ok)
            return;
        Host.ShowToastInView(response.Error.Message!);
        if (field != null)
            field.RestoreUnsentComment(comment);
    }

    /// <summary>Returns false if the call failed; the user is then told why. If the live has just ended, the farewell says so in place of that.</summary>
    private async Task<bool> CallAsync(string path, object body)
    {
        try
        {
            await Host.CallAsUserAsync(path, body, Lifetime);
            return true;
        }
        catch (HttpRequestException error)
        {
            Host.ShowToastInView(HostApp.ReasonOf(error));
            return false;
        }
    }

    private sealed record BegunComment(long MediaId, string Text);
}
