/*
 * Builds rows of buttons, each pairing a label with a function that applies a setting and returns
 * the text to report. Anti-aliasing is written to App.Graphics, the other settings to reactive
 * properties of the injected config. Null in a nullable setting means that nothing is forced,
 * which is what the Reset buttons write. A new tracking rate also restarts the face tracker,
 * unless that is switched off.
 */
namespace Tesmira.DevTools;

/// <summary>Switches for features that cost performance. They apply until the program ends.</summary>
public sealed class PerformanceTestUI : DebugPanel
{
    [Inject]
    private readonly DebugPerformanceConfig _config;

    public override void Show()
    {
        base.Show();
        InfoText.Text = "";
    }

    protected override void Build()
    {
        Title.Text = Text("show_performance_window");
        AddRow(
            "resolution",
            [
                .. ((int[])[100, 270, 360, 540, 720, 828, 1080]).Select(width => Choice($"{width}p", () => SetWidth(width))),
                Choice("Reset", () => SetWidth(null)),
                Choice("Show Resolution", () => ResolutionText("show_current_resolution")),
            ]
        );
        AddSwitch("bloom", _config.DisableMobileBloom);
        AddRow(
            "anti_aliasing",
            [Choice("MSAA: OFF", () => SetSamples(1)), .. ((int[])[2, 4, 8]).Select(count => Choice($"MSAAx{count}", () => SetSamples(count)))]
        );
        AddRow(
            "target_fps",
            [.. ((int[])[5, 15, 30, 60]).Select(rate => Choice($"{rate}", () => SetFrameRate(rate))), Choice("Reset", () => SetFrameRate(null))]
        );
        AddSwitch("face_tracking", _config.DisableFaceTracker);
        AddRow(
            "tracking_fps",
            [.. ((int[])[30, 60]).Select(rate => Choice($"{rate}", () => SetTrackingRate(rate))), Choice("Reset", () => SetTrackingRate(null))]
        );
        AddSwitch("spring_bone", _config.DisableSpringBone);
    }

    /// <param name="apply">Returns the text of the result line.</param>
    private static (string Label, Func<string> Apply) Choice(string label, Func<string> apply) => (label, apply);

    /// <summary>
    /// One sample stands for no anti-aliasing and has its own message; 2, 4 and 8 share one that
    /// takes the count.
    /// </summary>
    private static string SetSamples(int count)
    {
        App.Graphics.AntiAliasing = count;
        return Text(count == 1 ? "set_msaa_off" : "set_msaa_to", count);
    }

    /// <summary>
    /// The name serves twice: "bloom" looks up the text "bloom_title" and prefixes the button
    /// names, as in "bloom:ON". Spaces are removed from labels there, so "Show Resolution" gives
    /// "resolution:ShowResolution".
    /// </summary>
    private void AddRow(string name, (string Label, Func<string> Apply)[] choices)
    {
        Content.AddText(name, Text(name + "_title"));
        // Five columns at most: the nine resolution choices wrap into a second line of four, while
        // the three tracking choices get three columns.
        var grid = Content.AddGrid(Math.Min(choices.Length, 5), cellHeight: 40);
        // A choice runs at each click, not while building, and before its message is shown.
        foreach (var (label, apply) in choices)
            grid.AddButton($"{name}:{label.Replace(" ", "")}", label, () => ShowInfoMessage(apply()));
    }

    /// <summary>
    /// The property says that a feature is disabled, so the labels are inverted: "OFF" writes true
    /// and "ON" writes false. The name must also have a text for the result, such as
    /// "set_bloom_to".
    /// </summary>
    private void AddSwitch(string name, ReactiveProperty<bool> isDisabled)
    {
        AddRow(name, [Choice("ON", () => Set("ON")), Choice("OFF", () => Set("OFF"))]);

        string Set(string label)
        {
            isDisabled.Value = label == "OFF";
            return Text($"set_{name}_to", label);
        }
    }

    private string ResolutionText(string key) => Text(key, _config.CurrentResolution.Width, _config.CurrentResolution.Height);

    /// <summary>
    /// The width is written before the message is made, because the message quotes the resolution
    /// that the config then reports, not the requested number.
    /// </summary>
    private string SetWidth(int? width)
    {
        _config.ForceResolutionBaseWidth.Value = width;
        return ResolutionText("set_resolution_to");
    }

    private string SetFrameRate(int? rate)
    {
        _config.ForceFrameRate.Value = rate;
        return Text(rate is null ? "reset_fps" : "set_fps_to", rate);
    }

    private string SetTrackingRate(int? rate)
    {
        // Must be set before the restart, or the tracker could start with the old rate.
        _config.ForceTrackingFrameRate.Value = rate;
        RestartFaceTrackerAsync().Forget();
        return Text(rate is null ? "reset_tracking_fps" : "set_tracking_fps_to", rate);
    }

    /// <summary>Restarts the face tracker, since it reads its frame rate when it starts.</summary>
    private async Task RestartFaceTrackerAsync()
    {
        // A tracker that was switched off stays off. A second click during a restart also ends
        // here, and its rate still counts, since it was written before the tracker comes back on.
        if (_config.DisableFaceTracker.Value)
            return;
        _config.DisableFaceTracker.Value = true;
        // Without a token, so that it is switched on again even if the panel closes meanwhile.
        await App.Frame.Next();
        _config.DisableFaceTracker.Value = false;
    }
}
