namespace Tesmira.Desktop;

/// <summary>Lets the user hear the live or talk that they are in, and carries their own voice there.</summary>
internal sealed class HostVoice : HostHandler
{
    private volatile VoiceLink? _link;
    private VoicePlayer? _player;

    public override void Install()
    {
        // Uses the managed Opus codec on every machine, whatever native libraries there are.
        Concentus.OpusCodecFactory.AttemptToUseNativeLibrary = false;
        On("ClientRenderingStreamer", "Start", viewEvent => Join($"live/{viewEvent.Text("mediaId")}"));
        On("ClientRenderingStreamer", "Finish", _ => Leave());
        On("VantorView", "Close", _ => Leave());

        // Sent with every status: a viewer's view handles it only once its stream runs, and no event tells when that is.
        Host.Get<LiveStatusPush>()
            .Status.Where(static _ => ClientRenderingViewerLaunchOption.MatchType(Host.LaunchOption))
            .Subscribe(static _ => Host.SendToView("AudioPlayer", "NotifyBuffer", new { milliseconds = JitterBuffer.Milliseconds }))
            .AddTo(this);
    }

    /// <param name="room">"live/" or "talk/", and its id.</param>
    public void Join(string room)
    {
        Leave();
        var host = Host;
        _player = new VoicePlayer();
        App.Audio.PlaySpeech(_player);
        _link = new VoiceLink(cancel => host.OpenSocketAsUserAsync($"voice/{room}", cancel), _player);
    }

    /// <inheritdoc cref="VoiceLink.Send"/>
    public void Send(byte[] packet) => _link?.Send(packet);

    /// <inheritdoc cref="VoiceLink.ClearQueue"/>
    public void ClearQueue() => _link?.ClearQueue();

    protected override void OnDestroy() => Leave();

    private void Leave()
    {
        _link?.Dispose();
        _player?.Dispose();
        _link = null;
        _player = null;
    }
}
