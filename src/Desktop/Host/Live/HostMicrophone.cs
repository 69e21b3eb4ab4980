/*
 * Listens while the user is live or a guest on a stage, and isn't muted, and tells the view the
 * loudness. View events set three reactive flags, and Install combines them into one stream whose
 * changes open or dispose the microphone. Mute is the common way to change the muted flag, for the
 * view's event, for other callers and for a failed opening, so that the host hears of each change.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Desktop;

/// <summary>Tells the view how loud the user speaks while they are on a stage. What is heard is measured at once and never kept.</summary>
internal sealed class HostMicrophone : HostHandler
{
    private const float QuietestDecibels = -50;
    private const float LoudestDecibels = -10;
    private static readonly TimeSpan Pace = TimeSpan.FromSeconds(0.05);
    private readonly float[] _samples = new float[Microphone.SampleRate / 2];
    private readonly SerialDisposable _listening = new();
    private readonly ReactiveProperty<bool> _isLive = new();
    private readonly ReactiveProperty<bool> _isGuest = new();
    private readonly ReactiveProperty<bool> _isMuted = new();
    /// <summary>
    /// Read at each measurement, so a new rate applies without reopening the microphone.
    /// </summary>
    private float _boostRate = 1;

    public ReadOnlyReactiveProperty<bool> IsMuted => _isMuted;

    /// <summary>0 for a quiet room, 100 for a loud voice.</summary>
    public static int LoudnessOf(ReadOnlySpan<float> samples, float gain = 1)
    {
        // The gain scales amplitude, so it enters the energy squared. Samples of 0.1 give -20 dB
        // and 75; with a gain of 2 they give about -14 dB and 90.
        var energy = 0f;
        foreach (var sample in samples)
            energy += sample * sample;
        var decibels = 10 * MathF.Log10(gain * gain * energy / samples.Length);
        return (int)Math.Clamp(100 * (decibels - QuietestDecibels) / (LoudestDecibels - QuietestDecibels), 0, 100);
    }

    public override void Install()
    {
        On("ClientRenderingStreamer", "Start", _ => _isLive.Value = true);
        On("ClientRenderingStreamer", "Finish", _ => _isLive.Value = false);
        // The permission is read at activation; changing the setting later has no effect on
        // _isGuest until the next "Activate".
        On("CollabHost", "Activate", _ => _isGuest.Value = Host.Settings.MayListen);
        On("CollabHost", "Deactivate", _ => _isGuest.Value = false);
        On("Mic", "SetBoostRate", heard => _boostRate = (float?)heard.Param["rate"] ?? 1);
        On("Mic", "Mute", heard => Mute(heard.Truth("muted")));
        _isLive
            .CombineLatest(_isGuest, _isMuted, static (isLive, isGuest, isMuted) => (isLive || isGuest) && !isMuted)
            .DistinctUntilChanged()
            .Subscribe(listens => _listening.Disposable = listens ? Listen() : null)
            .AddTo(this);
        _listening.AddTo(this);
    }

    /// <summary>
    /// Needs "NativeState" to be in appData already.
    /// </summary>
    public override void AddAppData(JsonObject appData) => appData["NativeState"]!["MicMuted"] = _isMuted.Value;

    public void Mute(bool isMuted)
    {
        // Set before the host is told, so that app data gathered in response holds the new value.
        _isMuted.Value = isMuted;
        Host.TellStateUpdated();
    }

    /// <summary>
    /// Gives what stops the listening: the timer first, then the microphone it reads. On failure it
    /// gives null and mutes. That mute matters for trying again: it turns the combined stream
    /// false, so unmuting makes it true anew, whereas DistinctUntilChanged would drop a repeated
    /// true.
    /// </summary>
    private IDisposable? Listen()
    {
        if (Microphone.Open(out var reason) is { } microphone)
            return Disposable.Combine(Observable.Interval(Pace).Subscribe(_ => Measure(microphone)), microphone);
        App.Log.Info($"No microphone listens: {reason}");
        Host.Say(Localizer.GetString(Label.HostNoMicrophone));

        // The button shows it as off; switching it on looks for one again.
        App.Frame.Post(() => Mute(true));
        return null;
    }

    private void Measure(Microphone microphone)
    {
        if (microphone.Read(_samples) is > 0 and var count)
            Host.Tell($$$"""{"name":"Loudness","action":"Notify","param":{"percentage":{{{LoudnessOf(_samples.AsSpan(0, count), _boostRate)}}}}}""");
    }
}
