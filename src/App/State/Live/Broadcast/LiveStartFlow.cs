namespace Tesmira.Features;

/// <summary>Creates a live and puts it on air: as one step, or for a PC live as two, between which its owner sets up their software.</summary>
public sealed class LiveStartFlow(MediaRepository mediaRepository)
{
    /// <summary>The live as it went on air, or the error of the step that failed.</summary>
    public async Task<APIResponse<StartMediaResponsePayload>> StartLiveAsync(
        MediaCreatePost postData,
        string liveFrom,
        CancellationToken cancellationToken
    )
    {
        var created = await mediaRepository.CreateMediaAsync(postData, cancellationToken);
        return created.Ok ? await mediaRepository.StartMediaAsync(created.Result.MediaId, liveFrom, cancellationToken) : new(created.Error);
    }

    public Task<APIResponse<Media>> PreparePcLiveAsync(MediaCreatePost postData, CancellationToken cancellationToken) =>
        mediaRepository.CreateMediaAsync(postData, cancellationToken);

    public async Task<APIResponse<Media>> StartPcLiveAsync(Media media, string liveFrom, CancellationToken cancellationToken) =>
        (await mediaRepository.StartMediaAsync(media.MediaId, liveFrom, cancellationToken)).Select(static started => started.Media);
}

/// <summary>Changes the title and the rules of a live.</summary>
public sealed class LiveEditFlow(MediaRepository mediaRepository)
{
    public Task<APIResponse<Media>> EditLiveAsync(MediaEditPost postData, CancellationToken cancellationToken) =>
        mediaRepository.EditMediaAsync(postData, cancellationToken);
}
