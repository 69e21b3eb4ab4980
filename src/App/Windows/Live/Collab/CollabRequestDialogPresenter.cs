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
    /// <summary>A status that was on its way while the answer was sent still names this user.</summary>
    private string? _justAnswered;

    /// <summary>
    /// Until the token ends. While one request is fetched, shown or answered the others are let pass: they come again with the next status.
    /// </summary>
    public void Initialize(CancellationToken cancellationToken) =>
        liveService
            .CollabRequest.SubscribeAwait(async (request, cancel) => await AnswerAsync(request, cancel), AwaitOperation.Drop)
            .RegisterTo(cancellationToken);

    /// <summary>True to accept; null when nobody could be asked, because the user's record cannot be had.</summary>
    private async Task<bool?> ProcessCollabRequestAsync(CollabRequest request, CancellationToken cancellationToken)
    {
        if ((await streamerRepository.FetchUserAsync(request.PumloId, cancellationToken)).Result?.Streamer is not { } user)
            return null;
        var icon = user.IconUrl == "" ? null : (await networkImageRepository.GetImageAsync(user.IconUrl, cancellationToken)).Result;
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
        if (await ProcessCollabRequestAsync(request, cancellationToken) is not { } isAccepted)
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
