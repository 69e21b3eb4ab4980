namespace Tesmira.Features;

/// <summary>What Home asks of the servers before a live, and about one that an earlier run of the program left on air.</summary>
public sealed class HomeViewModel(
    AppDataHolder appDataHolder,
    ProfileService profileService,
    MediaRepository mediaRepository,
    LiveService liveService,
    LivePlayController livePlayController
)
{
    /// <summary>While a call runs for which the user waits.</summary>
    public ReactiveProperty<bool> Loading { get; } = new();

    public ReadOnlyReactiveProperty<bool> OnAir => livePlayController.OnAir;

    /// <summary>The live that the user still has on air; null when there is none, or when that was settled before.</summary>
    public async Task<APIResponse<Media?>> CheckPendingLiveAsync(CancellationToken cancellationToken) =>
        liveService.ShouldCheckPendingLive
            ? await LoadAsync(mediaRepository.CheckOnAirLiveAsync(appDataHolder.PumloId, cancellationToken))
            : new APIResponse<Media?>(result: null);

    public void MarkAsPendingLiveChecked() => liveService.MarkAsPendingLiveChecked();

    /// <summary>Whether the user may go live; their profile is fresh then.</summary>
    public Task<APIResponse> PrepareLiveAsync(CancellationToken cancellationToken)
    {
        return LoadAsync(AskAsync());

        async Task<APIResponse> AskAsync()
        {
            var (profile, prepared) = (profileService.FetchSelfProfileAsync(cancellationToken), mediaRepository.PrepareLiveAsync(cancellationToken));
            await Task.WhenAll(profile, prepared);
            return profile.Result.Ok ? prepared.Result : profile.Result;
        }
    }

    public Task<bool> CheckRecordPermissionAsync(CancellationToken cancellationToken) =>
        livePlayController.CheckRecordAudioPermissionAsync(cancellationToken);

    /// <summary>Goes on with a live that is on air already.</summary>
    public void ResumeLive(Media media) => livePlayController.ChangeToOnAirState(media);

    /// <summary>Ends a live with which the user does not want to go on.</summary>
    public async Task<APIResponse> StopLiveAsync(int mediaId, CancellationToken cancellationToken) =>
        await LoadAsync(mediaRepository.FinishMediaAsync(mediaId, cancellationToken));

    private async Task<T> LoadAsync<T>(Task<T> call)
    {
        Loading.Value = true;
        try
        {
            return await call;
        }
        finally
        {
            Loading.Value = false;
        }
    }
}
