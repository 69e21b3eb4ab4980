using System.Text.Json.Nodes;

namespace Tesmira.Desktop;

/// <summary>Opens the microphone while the user is on a stage or in a talk and not muted, and tells the view how loudly they speak.</summary>
internal sealed class HostMicrophone : HostHandler
{
    private static readonly TimeSpan MeterInterval = TimeSpan.FromSeconds(0.05);
    private readonly SerialDisposable _listening = new();
    private readonly ReactiveProperty<bool> _isLive = new();
    private readonly ReactiveProperty<bool> _isGuest = new();
    private readonly ReactiveProperty<bool> _isMuted = new();
    private readonly ReactiveProperty<int> _loudness = new();
    private float _boostRate = 1;

    /// <summary>The user is told once that there is none, and again whenever they try to switch it on.</summary>
    private bool _knowsOfNone;

    public ReadOnlyReactiveProperty<bool> IsMuted => _isMuted;

    /// <summary>From 0 to 100; 0 while the microphone is closed.</summary>
    public ReadOnlyReactiveProperty<int> Loudness => _loudness;

    public override void Install()
    {
        On("ClientRenderingStreamer", "Start", _ => _isLive.Value = true);
        On("ClientRenderingStreamer", "Finish", _ => _isLive.Value = false);
        On("CollabHost", "Activate", _ => _isGuest.Value = true);
        On("CollabHost", "Deactivate", _ => _isGuest.Value = false);
        On(
            "VantorView",
            "Close",
            _ =>
            {
                _isLive.Value = false;
                _isGuest.Value = false;
                _boostRate = 1;
            }
        );
        On("Mic", "SetBoostRate", viewEvent => _boostRate = (float?)viewEvent.Param["rate"] ?? 1);
        On("Mic", "Mute", viewEvent => HandleMuteAsync(viewEvent.Flag("muted")));
        _isLive
            .CombineLatest(_isGuest, _isMuted, static (isLive, isGuest, isMuted) => (isLive || isGuest) && !isMuted)
            .DistinctUntilChanged()
            .Subscribe(listens => _listening.Disposable = listens ? Listen() : null)
            .AddTo(this);
        _listening.AddTo(this);
    }

    public override void AddAppData(JsonObject appData) => appData["NativeState"]!["MicMuted"] = _isMuted.Value;

    public void Mute(bool isMuted)
    {
        _isMuted.Value = isMuted;
        Host.SendStateUpdated();
    }

    /// <summary>Asks the user before it first switches the microphone on.</summary>
    public async Task SwitchAsync(bool isOn, CancellationToken cancel)
    {
        _knowsOfNone &= !isOn;
        if (isOn && !Host.Settings.MayListen)
            await Host.Get<MicrophoneQuestion>().AskAsync(cancel);
        Mute(!isOn || !Host.Settings.MayListen);
    }

    /// <summary>The view unmutes every live before it begins, which must not show a forbidden microphone as on. On air it is the user who does.</summary>
    private Task HandleMuteAsync(bool isMuted)
    {
        if (_isLive.Value)
            return SwitchAsync(!isMuted, Lifetime);
        Mute(isMuted || !Host.Settings.MayListen);
        return Task.CompletedTask;
    }

    private IDisposable? Listen()
    {
        if (!Host.Settings.MayListen)
            return StayMuted();
        if (Microphone.Open(out var reason) is { } microphone)
        {
            _knowsOfNone = false;
            var voice = Host.Get<HostVoice>();
            var capture = new VoiceCapture(microphone, () => _boostRate, voice.Send);
            var meter = Observable
                .Interval(MeterInterval)
                .Select(_ => capture.TakeLoudness())
                .Where(static loudness => loudness >= 0)
                .Subscribe(SendLoudness);
            return Disposable.Combine(meter, capture, Disposable.Create(voice.ClearQueue), Disposable.Create(() => _loudness.Value = 0));
        }
        App.Log.Info($"No microphone listens: {reason}");
        if (!_knowsOfNone)
            Host.ShowToastOnPage(Localizer.GetString(Label.HostNoMicrophone));
        _knowsOfNone = true;
        return StayMuted();
    }

    /// <summary>The button then shows the microphone as off. Switching it on tries again.</summary>
    private IDisposable? StayMuted()
    {
        App.Frame.Post(() => Mute(true));
        return null;
    }

    private void SendLoudness(int loudness)
    {
        _loudness.OnNext(loudness);
        Host.SendToView($$$"""{"name":"Loudness","action":"Notify","param":{"percentage":{{{loudness}}}}}""");
    }
}
