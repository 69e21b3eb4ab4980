namespace Tesmira.Features;

/// <summary>Creates a live and puts it on air, as one step.</summary>
public sealed class LiveStartFlow(MediaRepository mediaRepository)
{
    /// <summary>The live as it went on air, or the error of the step that failed.</summary>
    public async Task<APIResponse<Media>> StartLiveAsync(MediaCreatePost postData, string liveFrom, CancellationToken cancellationToken)
    {
        var created = await mediaRepository.CreateMediaAsync(postData, cancellationToken);
        return created.Ok ? await mediaRepository.StartMediaAsync(created.Result.MediaId, liveFrom, cancellationToken) : created;
    }
}
