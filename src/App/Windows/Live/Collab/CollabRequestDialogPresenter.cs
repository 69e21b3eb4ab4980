namespace Tesmira.Features;

/// <summary>Asks the owner about those who want to join, one at a time, and tells the server the answer.</summary>
public sealed class CollabRequestDialogPresenter(
    StreamerRepository streamerRepository,
    NetworkImageRepository networkImageRepository,
    DialogFactory dialogFactory,
    LiveService liveService,
    MediaRepository mediaRepository,
    LoadingManager loadingManager,
    ErrorHandler errorHandler
)
{
    /// <summary>The question does not wait longer for the picture of who asks.</summary>
    private const float SecondsForIcon = 3;

    private readonly Turn _asking = new();

    /// <summary>A status that was on its way while the answer was sent still names this user.</summary>
    private string? _justAnswered;

    /// <summary>
    /// Until the token ends. While one request is fetched, shown or answered the others are let pass: they come again with the next status.
    /// </summary>
    public void Initialize(CancellationToken cancellationToken) =>
        liveService
            .CollabRequest.Subscribe(request => _asking.TryRunAsync(cancel => AnswerAsync(request, cancel), cancellationToken).Forget())
            .RegisterTo(cancellationToken);

    /// <summary>True to accept; null when nobody could be asked, because the user's record cannot be had.</summary>
    private async Task<bool?> ProcessCollabRequestAsync(CollabRequest request, CancellationToken cancellationToken)
    {
        if ((await streamerRepository.FetchUserAsync(request.PumloId, cancellationToken)).Result?.Streamer is not { } user)
            return null;
        var icon =
            user.IconUrl == ""
                ? null
                : (
                    await Patience.AskAsync(cancel => networkImageRepository.GetImageAsync(user.IconUrl, cancel), SecondsForIcon, cancellationToken)
                ).Result;
        try
        {
            return await dialogFactory
                .MakeDialog<CollabRequestDialog.Factory, CollabRequestDialog>()
                .ShowDialogAsync(user.Nickname, icon, cancellationToken);
        }
        finally
        {
            if (icon != null)
                icon.Destroy();
        }
    }

    private async Task AnswerAsync(CollabRequest request, CancellationToken cancellationToken)
    {
        if (request.PumloId == _justAnswered)
        {
            _justAnswered = null;
            return;
        }
        // The question goes with who asks.
        using var left = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        using var watching = liveService
            .CollabRequests.Skip(1)
            .Where(asking => asking.All(other => other.PumloId != request.PumloId))
            .Subscribe(_ => left.Cancel());
        if (await ProcessCollabRequestAsync(request, left.Token) is not { } isAccepted)
            return;
        using var waiting = loadingManager.Hold();
        var mediaId = liveService.MediaId.Value;
        errorHandler.ThrowError(
            await (
                isAccepted
                    ? mediaRepository.AcceptCollabAsync(mediaId, request, cancellationToken)
                    : mediaRepository.RefuseCollabAsync(mediaId, request, cancellationToken)
            )
        );
        _justAnswered = request.PumloId;
    }
}
