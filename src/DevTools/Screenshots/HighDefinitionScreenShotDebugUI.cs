/*
 * Offers a form with two size fields, presets that fill them, a choice of sample count and two
 * capture buttons. The fields alone hold the size: presets only write their text, and a capture
 * parses it when clicked. The capture hides the panel, awaits the screenshot service and shows the
 * panel again, whether or not it succeeded.
 */
namespace Tesmira.DevTools;

/// <summary>Takes screenshots of a chosen size and anti-aliasing.</summary>
public sealed class HighDefinitionScreenShotDebugUI : DebugPanel
{
    private const int MaxSide = 8192;

    private static readonly (string Label, int Width, int Height)[] Presets =
    [
        ("HD", 720, 1280),
        ("Full HD", 1080, 1920),
        ("WQHD", 1440, 2560),
        ("4K", 2160, 3840),
        ("8K", 4320, 7680),
    ];

    [Inject]
    private readonly DebugScreenshotService _screenshotService;

    /// <summary>
    /// Must be one of the counts offered in Build, or no button is marked at the start.
    /// </summary>
    private int _antiAliasing = 2;

    protected override void Build()
    {
        Title.Text = Text("show_high_definition_screen_shot_debug_ui");
        // All rows are created first, because the preset buttons in the first one write to the
        // fields in the second.
        var presets = Content.AddRow();
        var size = Content.AddRow();
        var samples = Content.AddRow();
        var takes = Content.AddRow();
        var width = size.AddField("Width", Text("screenshot_width"));
        var height = size.AddField("Height", Text("screenshot_height"));
        foreach (var preset in Presets)
            presets.AddButton(
                preset.Label,
                preset.Label,
                () =>
                {
                    width.Text = $"{preset.Width}";
                    height.Text = $"{preset.Height}";
                }
            );
        width.Text = $"{Presets[0].Width}";
        height.Text = $"{Presets[0].Height}";
        var choices = new Dictionary<int, Button>();
        foreach (var count in (int[])[1, 2, 4, 8])
            choices[count] = samples.AddButton($"x{count}", count == 1 ? "OFF" : $"x{count}", () => Choose(count));
        // Comes after the loop, since Choose marks only buttons that are already in the
        // dictionary.
        Choose(_antiAliasing);
        takes.AddButton("screenshot_take", () => CaptureScreenShotAsync(width.Text, height.Text, isTransparent: false).Forget());
        takes.AddButton("screenshot_take_transparent", () => CaptureScreenShotAsync(width.Text, height.Text, isTransparent: true).Forget());

        void Choose(int count)
        {
            _antiAliasing = count;
            foreach (var choice in choices)
                choice.Value.SetChosen(choice.Key == count);
        }
    }

    private async Task CaptureScreenShotAsync(string widthText, string heightText, bool isTransparent)
    {
        // Empty text, "12.5" and numbers too large for an int fail to parse; 0 and 8193 fail the
        // range, while 1 and 8192 pass.
        if (
            !int.TryParse(widthText, out var width)
            || !int.TryParse(heightText, out var height)
            || width is < 1 or > MaxSide
            || height is < 1 or > MaxSide
        )
        {
            ShowErrorMessage(Text("screenshot_bad_size", MaxSide));
            return;
        }
        // Hidden only after the size check, so that an error shows on the open panel but the panel
        // stays out of the picture.
        Owner.Active = false;
        try
        {
            var path = isTransparent
                ? await _screenshotService.TakeTransparentScreenShot(width, height, _antiAliasing, Lifetime)
                : await _screenshotService.TakeScreenShot(width, height, _antiAliasing, Lifetime);
            // The path is null when the transparent variant found no camera; the message is then
            // empty.
            ShowInfoMessage(path ?? "");
        }
        finally
        {
            // Runs after failure and cancellation too. The panel may have been destroyed during
            // the await, and then must not be shown.
            if (this != null)
                Show();
        }
    }
}
