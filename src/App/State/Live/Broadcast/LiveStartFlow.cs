namespace Tesmira.Features;

/// <summary>Creates a live and puts it on air: as one step, or for a PC live as two, between which its owner sets up their software.</summary>
public sealed class LiveStartFlow(
    LiveService liveService,
    MediaRepository mediaRepository,
    ModerationService moderationService,
    CollabConfig collabConfig,
    IConfiguration configuration
)
{
    /// <summary>The label of the error in the guest settings, or null.</summary>
    public string? ValidateCollab(MediaCreatePost post, bool isAprilFool) =>
        !collabConfig.CheckCollabSettingNum(post.GuestsLimit, isAprilFool) ? Label.LiveCollabSettingError
        : !CollabConfig.CheckCollabSettingPassword(post.Password) ? Label.LivePasswordError
        : null;

    /// <summary>The live as it went on air, or the error of the step that failed.</summary>
    public async Task<APIResponse<StartMediaResponsePayload>> StartLiveAsync(
        MediaCreatePost postData,
        string liveFrom,
        CancellationToken cancellationToken
    )
    {
        var post = Sanitize(postData) with { StreamingType = configuration.StreamingType };
        var created = await mediaRepository.CreateMediaAsync(post, cancellationToken);
        if (!created.Ok)
            return new(created.Error);
        var started = await StartAsync(created.Result.MediaId, liveFrom, cancellationToken);
        if (!started.Ok)
            End(created.Result.MediaId);
        return started;
    }

    public Task<APIResponse<Media>> PreparePcLiveAsync(MediaCreatePost postData, CancellationToken cancellationToken) =>
        mediaRepository.CreateMediaAsync(Sanitize(postData), cancellationToken);

    /// <summary>Can be called again if the live fails to start.</summary>
    public async Task<APIResponse<Media>> StartPcLiveAsync(Media media, string liveFrom, CancellationToken cancellationToken) =>
        (await StartAsync(media.MediaId, liveFrom, cancellationToken)).Select(static started => started.Media);

    /// <summary>Ends a live that was created and never got on air here.</summary>
    public Task<APIResponse<FinishMediaResult>> GiveUpAsync(Media media) => mediaRepository.FinishMediaAsync(media.MediaId, CancellationToken.None);

    /// <summary>If this is cancelled, as when the owner leaves, the live is ended.</summary>
    private async Task<APIResponse<StartMediaResponsePayload>> StartAsync(int mediaId, string liveFrom, CancellationToken cancellationToken)
    {
        liveService.StartingMediaId = mediaId;
        try
        {
            return await mediaRepository.StartMediaAsync(mediaId, liveFrom, cancellationToken);
        }
        catch (OperationCanceledException)
        {
            End(mediaId);
            throw;
        }
        finally
        {
            liveService.StartingMediaId = 0;
        }
    }

    /// <summary>Ends a live that didn't start: the server may have started it all the same, and viewers would see an empty stage.</summary>
    private void End(int mediaId) => mediaRepository.FinishUntilAnsweredAsync(mediaId).Forget();

    private MediaCreatePost Sanitize(MediaCreatePost post) =>
        post with
        {
            Title = moderationService.ReplaceNGWordImmediate(post.Title),
            Description = "",
            Thumbnail = "",
        };
}

/// <summary>Changes the title and the rules of a live.</summary>
public sealed class LiveEditFlow(MediaRepository mediaRepository)
{
    public Task<APIResponse<Media>> EditLiveAsync(MediaEditPost postData, CancellationToken cancellationToken) =>
        mediaRepository.EditMediaAsync(postData, cancellationToken);
}
