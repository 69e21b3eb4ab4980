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

    /// <summary>The press with which the owner last wanted to be asked, until they are.</summary>
    private double? _wantedAt;

    /// <summary>Whether the owner waits for the question. Whoever has gone on to something else doesn't.</summary>
    private bool IsWanted => _wantedAt == App.Input.PressedAt;

    /// <summary>The question would darken and cover what the owner has opened, or take the clicks of who walks about.</summary>
    private bool IsInTheWay => Interruption.HasToWait || (!IsWanted && (Interruption.IsPressing || BackKeyHelper.IsAnythingOpen));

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
        _wantedAt = App.Input.PressedAt;
        _putAside.Clear();
        foreach (var request in liveService.CollabRequests.Value)
            liveService.CollabRequest.OnNext(request);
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

    /// <summary>
    /// An open question steps aside as soon as the owner has their hands full: it would cover what they have to answer or catch in time. It comes back
    /// when they are free again.
    /// </summary>
    private async Task<bool?> AskBetweenMovesAsync(CollabRequest request, string nickname, Texture? icon, CancellationToken cancellationToken)
    {
        while (true)
        {
            while (IsInTheWay)
                await App.Frame.Delay(SecondsBetweenLooks, cancellationToken);
            if (!await Interruption.WaitForTurnAsync(cancellationToken, isStillDue: () => !MustWaitForRound(request), awaitsPause: !IsWanted))
                return null;
            _wantedAt = null;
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
                // While the question faded, the owner may have wanted it back.
                if (isAccepted is null && !IsWanted)
                    _putAside.Add(request);
                return isAccepted;
            }
            catch (OperationCanceledException) when (aside.IsCancellationRequested && !cancellationToken.IsCancellationRequested)
            {
                // Asks again in the next pause.
            }
        }
    }

    private async Task AnswerAsync(CollabRequest request, CancellationToken cancellationToken)
    {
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
