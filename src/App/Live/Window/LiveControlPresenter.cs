namespace Tesmira.Features;

/// <summary>Shows who gives a live how it goes, and carries out what they tap.</summary>
public sealed class LiveControlPresenter(LiveService liveService, AppDataHolder appDataHolder, SendStream sendStream)
{
    /// <param name="cancellationToken">Ends with the window.</param>
    public void Initialize(StreamingInfoUiToolKitLayerView info, LiveControlUiToolKitLayerView control, CancellationToken cancellationToken)
    {
        Show(liveService.Title, info.UpdateTitle);
        Show(liveService.LikeCount, info.UpdateLikeCount);
        Show(liveService.ViewCount, info.UpdateViewCount);
        Show(liveService.LoudnessMeterPercentage, control.UpdateLoudnessLevel);
        Show(appDataHolder.NativeState.Select(static state => state.MicMuted).DistinctUntilChanged(), control.SetMicMuteToggle);
        Show(control.OnMicToggleButtonTapped, sendStream.MicMuteEnabled);
        if (liveService.OnAirMedia is { } media)
            info.UpdateUserIconAsync(media.OwnerStreamer.IconUrl).Forget();

        void Show<T>(Observable<T> values, Action<T> show) => values.Subscribe(show).RegisterTo(cancellationToken);
    }
}
