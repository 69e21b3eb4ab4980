namespace Tesmira.Features;

/// <summary>Shows how a live goes. Who gives it has a microphone; who watches can like it.</summary>
public sealed class LiveControlPresenter(
    LiveService liveService,
    AppDataHolder appDataHolder,
    SendStream sendStream,
    INativeInterfaceOutput nativeInterfaceOutput,
    MediaRepository mediaRepository,
    AvatarGesture avatarGesture,
    LiveClientRenderingViewer liveClientRenderingViewer
)
{
    /// <param name="cancellationToken">Ends with the window.</param>
    public void Initialize(StreamingInfoUiToolKitLayerView info, LiveControlUiToolKitLayerView control, CancellationToken cancellationToken)
    {
        ShowWhileOnAir(liveService.Title, info.UpdateTitle);
        ShowWhileOnAir(liveService.LikeCount, info.UpdateLikeCount);
        ShowWhileOnAir(liveService.ViewCount, info.UpdateViewCount);
        control.SetViewer(liveClientRenderingViewer.Active);
        if (liveClientRenderingViewer.Active)
            HearLikes(control, cancellationToken);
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

    /// <summary>The heart, or two taps anywhere.</summary>
    private void HearLikes(LiveControlUiToolKitLayerView control, CancellationToken cancellationToken)
    {
        avatarGesture.DoubleTapEnabled.Value = true;
        cancellationToken.Register(() => avatarGesture.DoubleTapEnabled.Value = false);
        Observable
            .Merge(control.OnLikeButtonTapped, avatarGesture.ScreenConsecutiveTapEvent.AsUnitObservable())
            .Subscribe(_ => LikeAsync(cancellationToken).Forget())
            .RegisterTo(cancellationToken);
    }

    /// <summary>Counts at once, and no longer when it did not arrive.</summary>
    private async Task LikeAsync(CancellationToken cancellationToken)
    {
        liveService.LikeCount.Value++;
        if (!(await mediaRepository.LiveLikeAsync(liveService.MediaId.Value, cancellationToken)).Ok)
            liveService.LikeCount.Value--;
    }
}
