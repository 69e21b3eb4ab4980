namespace Tesmira.DevTools;

// Movies, and the light that they are taken in.
public sealed partial class DebugView
{
    private const int MaxMovieSeconds = 100;

    private static readonly (string Name, string Code)[] LightColors =
    [
        ("honeydew", "#f0fff0"),
        ("light_steel_blue", "#b0c4de"),
        ("light_cyan", "#e0ffff"),
        ("aqua_marin", "#7fffd4"),
        ("light_yellow", "#ffffe0"),
        ("light_gray", "#d3d3d3"),
        ("plum", "#dda0dd"),
        ("red", "#ff0000"),
        ("green", "#008000"),
        ("blue", "#0000ff"),
        ("white", "#ffffff"),
    ];

    private void ShowMovieCaptureWindow()
    {
        var movies = Service<MovieCaptureService>();
        ShowSecondButtonListWindow(
            "show_movie_capture_window",
            Preset("H264", 1920, 0),
            Preset("H264", 3840, 0),
            Preset("HEVC", 1920, 1),
            Preset("HEVC", 3840, 1),
            Entry("stop_capture", Stop, 3)
        );

        DebugButtonListView.ButtonInfo Preset(string codec, float height, int column)
        {
            var label = $"{codec}/{(height == 1920 ? "FHD" : "4K")}";
            return new(label, label, () => Record(codec, height, label), column);
        }

        void Record(string codec, float height, string label)
        {
            if (movies.IsCapturing.CurrentValue)
            {
                Error("already_recording");
                return;
            }
            var option = new AdditionalMovieCaptureOption { CustomResolution = new(height * App.Screen.Width / App.Screen.Height, height) };
            if (!option.SetCodecIndexByName(codec))
            {
                Error("codec_not_found", label);
                return;
            }
            Info("start_recording", label);
            movies.StartCaptureMovie(OutputPath.Photo, MaxMovieSeconds, option);
        }

        void Stop()
        {
            Info("stop_recording");
            movies.StopCaptureMovie();
        }
    }

    private void ShowLightColorWindow() =>
        ShowSecondButtonListWindow(
            "light_color_debug_light_color_Debugger",
            LightColors.Select(light => Entry("light_color_debug_" + light.Name, () => UpdateLightColor(light.Code)))
        );

    private void UpdateLightColor(string code)
    {
        var isColor = Color.TryParse(code, out var color);
        if (isColor)
            Service<LightColorService>().UpdateGlobalLightColor(color);
        Info(isColor ? "light_color_debug_directional_light_color_changed" : "light_color_debug_color_code_parse_failed", code);
    }
}
