/*
 * Opens the microphone while a live runs unmuted, and sends the view a loudness from 0 to 100 at
 * each tick of Pace. Two streams drawn from the host's events decide this: OnStart combines them,
 * and each change of the result opens a microphone or disposes the current one. Measure then reads
 * into one shared buffer, which the next read overwrites.
 */
namespace Tesmira.Desktop;

/// <summary>Tells the view how loud the user speaks while they are live. What is heard is measured at once and never kept.</summary>
internal sealed class HostMicrophone : Component
{
    private const float QuietestDecibels = -50;
    private const float LoudestDecibels = -10;
    private static readonly TimeSpan Pace = TimeSpan.FromSeconds(0.05);
    private readonly float[] _samples = new float[Microphone.SampleRate / 2];
    private readonly SerialDisposable _listening = new();
    private bool _hasToldOfNone;

    /// <summary>0 for a quiet room, 100 for a loud voice.</summary>
    public static int LoudnessOf(ReadOnlySpan<float> samples)
    {
        // Mean square in decibels, mapped from -50..-10 to 0..100. Samples of 0.1 give 0.01, so
        // -20 dB and 75. Silence gives minus infinity, which the clamp turns into 0.
        var energy = 0f;
        foreach (var sample in samples)
            energy += sample * sample;
        var decibels = 10 * MathF.Log10(energy / samples.Length);
        return (int)Math.Clamp(100 * (decibels - QuietestDecibels) / (LoudestDecibels - QuietestDecibels), 0, 100);
    }

    protected override void OnStart()
    {
        var heard = HostApp.Current.Heard;
        var isLive = heard.Where(static heard => heard.Name == "ClientRenderingStreamer").Select(static heard => heard.Action == "Start");
        var isMuted = heard.Where(static heard => heard is { Name: "Mic", Action: "Mute" }).Select(static heard => heard.Truth("muted"));
        // CombineLatest waits for a value from both sides, so without the prepended false a live
        // would stay unheard until the first mute event.
        isLive
            .CombineLatest(isMuted.Prepend(false), static (isLive, isMuted) => isLive && !isMuted)
            .DistinctUntilChanged()
            .Subscribe(listens => _listening.Disposable = listens ? Listen() : null)
            .AddTo(this);
        _listening.AddTo(this);
    }

    private IDisposable? Listen()
    {
        if (Microphone.Open(out var reason) is { } microphone)
            return Disposable.Combine(Observable.Interval(Pace).Subscribe(_ => Measure(microphone)), microphone);
        App.Log.Info($"No microphone listens: {reason}");
        // The log gets the reason at each failure, the user hears of it once.
        if (!_hasToldOfNone)
            HostApp.Current.Say(Localizer.GetString(Label.HostNoMicrophone));
        _hasToldOfNone = true;
        return null;
    }

    private void Measure(Microphone microphone)
    {
        // Skipping an empty read also keeps LoudnessOf from dividing by zero.
        if (microphone.Read(_samples) is > 0 and var count)
            HostApp.Current.Tell($$$"""{"name":"Loudness","action":"Notify","param":{"percentage":{{{LoudnessOf(_samples.AsSpan(0, count))}}}}}""");
    }
}
