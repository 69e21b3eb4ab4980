namespace Tesmira.Features;

/// <summary>Asks the owner about viewers who want to join, one at a time, and tells the server the answer.</summary>
public sealed class CollabRequestDialogPresenter(
    StreamerRepository streamerRepository,
    NetworkImageRepository networkImageRepository,
    DialogFactory dialogFactory,
    LiveService liveService,
    MediaRepository mediaRepository,
    LoadingManager loadingManager,
    MultiGameService multiGameService,
    IDeviceUtil deviceUtil,
    ErrorHandler errorHandler
)
{
    /// <summary>If the viewer's icon takes longer than this, the dialog opens without it.</summary>
    private const float IconTimeoutSeconds = 3;

    /// <summary>To find out what lies open takes too long for every frame.</summary>
    private const float SecondsBetweenLooks = 0.25f;

    private readonly AsyncLock _asking = new();

    /// <summary>Who goes on waiting, and isn't asked about again before the owner wants it or they ask anew.</summary>
    private readonly HashSet<CollabRequest> _putAside = [];

    /// <summary>Whether the owner wants to be asked about the present request now, whatever else they do.</summary>
    private bool _isWanted;

    /// <summary>
    /// Runs until the token is cancelled. Requests that arrive while another one is handled are skipped: the next status contains them again.
    /// So are those that wait for the end of a game's round, so that a player who has left can come back meanwhile.
    /// </summary>
    public void Initialize(CancellationToken cancellationToken)
    {
        liveService
            .CollabRequests.Pairwise()
            .SelectMany(static requests => requests.Current.Except(requests.Previous).ToObservable())
            .Subscribe(ShowWhetherItWaits)
            .RegisterTo(cancellationToken);
        liveService.CollabRequests.Subscribe(_putAside.IntersectWith).RegisterTo(cancellationToken);
        liveService
            .CollabRequest.Where(request => !_putAside.Contains(request) && !MustWaitForRound(request))
            .Subscribe(request => _asking.TryRunAsync(cancel => AnswerAsync(request, cancel), cancellationToken).Forget())
            .RegisterTo(cancellationToken);
    }

    /// <summary>Asks again about those who were put aside.</summary>
    public void AskAgain()
    {
        _putAside.Clear();
        foreach (var request in liveService.CollabRequests.Value)
            liveService.CollabRequest.OnNext(request);
        // What has to wait comes later as a surprise, like any other.
        _isWanted = !Interruption.HasToWait;
    }

    /// <summary>In the middle of a round the question would cover the game, and who comes then could not play yet.</summary>
    private bool MustWaitForRound(CollabRequest request) => multiGameService.MustWait(request.PumloId);

    /// <summary>A notice tells the owner who waits.</summary>
    private void ShowWhetherItWaits(CollabRequest request)
    {
        if (MustWaitForRound(request))
            Show(Label.CollabRequestAfterRound);
        else if (Interruption.HasToWait || BackKeyHelper.IsAnythingOpen)
            Show(Label.CollabRequestWaiting);

        void Show(string label) => deviceUtil.ShowToast(Localizer.GetFormattedString(label, request.Nickname), ToastStyle.pink);
    }

    /// <summary>True to accept. Null if it stays open: the viewer's record couldn't be fetched, a round has begun, or the owner puts it aside.</summary>
    private async Task<bool?> ProcessCollabRequestAsync(CollabRequest request, CancellationToken cancellationToken)
    {
        if ((await streamerRepository.FetchUserAsync(request.PumloId, cancellationToken)).Result?.Streamer is not { } user)
            return null;
        var icon =
            user.IconUrl == ""
                ? null
                : (
                    await Timeouts.AskAsync(
                        cancel => networkImageRepository.GetImageAsync(user.IconUrl, cancel),
                        IconTimeoutSeconds,
                        cancellationToken
                    )
                ).Result;
        try
        {
            return await AskBetweenMovesAsync(request, user.Nickname, icon, cancellationToken);
        }
        finally
        {
            if (icon != null)
                icon.Destroy();
        }
    }

    /// <summary>The question would darken and cover what the owner has opened, or take the clicks of who walks about.</summary>
    private async Task WaitForPauseAsync(CancellationToken cancellationToken)
    {
        while (!_isWanted && (Interruption.IsPressing || Interruption.HasToWait || BackKeyHelper.IsAnythingOpen))
            await App.Frame.Delay(SecondsBetweenLooks, cancellationToken);
    }

    /// <summary>
    /// An open question steps aside as soon as the owner has their hands full: it would cover what they have to answer or catch in time. It comes back
    /// when they are free again.
    /// </summary>
    private async Task<bool?> AskBetweenMovesAsync(CollabRequest request, string nickname, Texture? icon, CancellationToken cancellationToken)
    {
        while (true)
        {
            await WaitForPauseAsync(cancellationToken);
            if (!await Interruption.WaitForTurnAsync(cancellationToken, isStillDue: () => !MustWaitForRound(request), awaitsPause: !_isWanted))
                return null;
            var dialog = dialogFactory.MakeDialog<CollabRequestDialog.Factory, CollabRequestDialog>();
            using var aside = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
            // One that fades out has been answered.
            using var watching = App
                .Frame.Watch(() => !dialog.IsFading && (Interruption.IsBusy || MustWaitForRound(request)))
                .Where(static isInTheWay => isInTheWay)
                .Subscribe(_ => aside.Cancel());
            try
            {
                var isAccepted = await dialog.ShowDialogAsync(nickname, icon, aside.Token);
                if (isAccepted is null)
                    _putAside.Add(request);
                return isAccepted;
            }
            catch (OperationCanceledException) when (aside.IsCancellationRequested && !cancellationToken.IsCancellationRequested)
            {
                // Asks again in the next pause.
                _isWanted = false;
            }
        }
    }

    private async Task AnswerAsync(CollabRequest request, CancellationToken cancellationToken)
    {
        _isWanted = false;
        // Closes the dialog if the viewer withdraws the request.
        using var left = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        using var watching = liveService.CollabRequests.Skip(1).Where(requests => !requests.Contains(request)).Subscribe(_ => left.Cancel());
        if (await ProcessCollabRequestAsync(request, left.Token) is not { } isAccepted)
            return;
        liveService.EndCollabRequest(request);
        using var waiting = loadingManager.Hold();
        var mediaId = liveService.MediaId.Value;
        errorHandler.ThrowError(
            await (
                isAccepted
                    ? mediaRepository.AcceptCollabAsync(mediaId, request, cancellationToken)
                    : mediaRepository.RefuseCollabAsync(mediaId, request, cancellationToken)
            )
        );
        // Statuses that came meanwhile may have brought it back, and more of them may be on their way.
        liveService.EndCollabRequest(request);
    }
}
