namespace Tesmira.Features;

/// <summary>Shows its owner how a live goes, and who wants to join.</summary>
public sealed class LiveControlPresenter(
    LiveService liveService,
    AppDataHolder appDataHolder,
    SendStream sendStream,
    INativeInterfaceOutput nativeInterfaceOutput,
    CollabRequestDialogPresenter collabRequestDialogPresenter
)
{
    /// <param name="cancellationToken">Ends with the window.</param>
    public void Initialize(StreamingInfoUiToolKitLayerView info, LiveControlUiToolKitLayerView control, CancellationToken cancellationToken)
    {
        ShowWhileOnAir(liveService.Title, info.UpdateTitle);
        ShowWhileOnAir(liveService.LikeCount, info.UpdateLikeCount);
        ShowWhileOnAir(liveService.ViewCount, info.UpdateViewCount);
        collabRequestDialogPresenter.Initialize(cancellationToken);
        Show(liveService.LoudnessMeterPercentage, control.UpdateLoudnessLevel);
        Show(appDataHolder.NativeState.Select(static state => state.MicMuted).DistinctUntilChanged(), control.SetMicMuteToggle);
        Show(control.OnMicToggleButtonTapped, Mute);
        if (liveService.OnAirMedia is { } media)
            info.UpdateUserIconAsync(media.OwnerStreamer.IconUrl).Forget();

        void Show<T>(Observable<T> values, Action<T> show) => values.Subscribe(show).RegisterTo(cancellationToken);

        // After the end the window is seen for a moment more, as it was.
        void ShowWhileOnAir<T>(Observable<T> values, Action<T> show) => Show(values.Where(_ => liveService.IsOnAir), show);
    }

    private void Mute(bool isMuted)
    {
        sendStream.MicMuteEnabled(isMuted);
        nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentMuteButton(isMuted, liveService.PlayingLiveGameId));
    }
}
