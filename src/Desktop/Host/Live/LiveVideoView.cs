namespace Tesmira.Desktop;

/// <summary>Plays the video of a live that comes from other software, below the controls. Reconnects when the stream breaks off.</summary>
internal sealed class LiveVideoView : Component
{
    private const float SecondsBetweenTries = 2;

    /// <summary>Each network stall adds to the delay. Beyond this limit the video skips to its newest frame.</summary>
    private const float MaxSecondsBehind = 8;

    [Authored]
    private readonly TextureImage _videoPicture;

    private string _address = "";
    private CancellationTokenSource? _playing;

    private MediaPlayer Player => Owner.Require<MediaPlayer>();

    /// <param name="address">Empty for a live that the view renders itself.</param>
    public void Show(string address)
    {
        if (address == _address)
            return;
        _address = address;
        Owner.Active = address != "";
        CancellationTokenSourceHelper.SafeRelease(ref _playing);
        Player.Close();
        if (address != "")
            PlayAsync(address, CancellationTokenSourceHelper.Recreate(ref _playing)).Forget();
    }

    protected override void OnUpdate()
    {
        var frame = Player.Texture;
        _videoPicture.Texture = frame;
        _videoPicture.Owner.Active = frame != null;
        if (frame != null && _videoPicture.Owner.Require<KeepAspect>() is var aspect && aspect.Ratio != (float)frame.Width / frame.Height)
            aspect.Ratio = (float)frame.Width / frame.Height;
        if (Player is { IsPlaying: true, IsSeeking: false } && Player.SeekableRange.End is var newest && newest - Player.Time > MaxSecondsBehind)
            Player.Seek(newest);
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _playing);

    private async Task PlayAsync(string address, CancellationToken cancel)
    {
        while (true)
        {
            Player.Open(address, play: true);
            await App.Frame.Until(() => Player.Error is not null || Player is { IsReady: true, IsPlaying: false }, cancel);
            if (!MediaPlayer.IsInstalled)
            {
                HostApp.Current.ShowToast(Player.Error!);
                return;
            }
            await App.Frame.Delay(SecondsBetweenTries, cancel, Clock.Real);
        }
    }
}
