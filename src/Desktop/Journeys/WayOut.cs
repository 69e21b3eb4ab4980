namespace Tesmira.Desktop;

/// <summary>Finds the way out that every screen must have.</summary>
internal static class WayOut
{
    private const int MaxPresses = 100;

    /// <summary>How many taps the forward buttons get before all others, since some screens, such as the sign-up, only lead forward.</summary>
    private const int ForwardTaps = 5;

    private static readonly string[] ForwardButtons =
    [
        "AvatarDecideButton",
        "FinishNameInputButton",
        "SaveButton",
        "ShutterButton",
        "SaveIconButton",
    ];

    private static bool IsOutside =>
        RootNavigator.GetRouter().IsCloseState
        && HostApp.Current.Handlers.OfType<HostScreen>().Where(static screen => screen.IsShown).ToArray() is [FrontPage];

    private static SceneObject? FindYes(SceneObject[] controls) => Array.Find(controls, static control => control.Name == "OkButton");

    /// <summary>
    /// Goes back from wherever the program is to the host's front page. Presses the back key and answers its questions with yes; where the key
    /// changes nothing, taps the control that has been tapped least.
    /// </summary>
    [Step("leave")]
    public static Task Leave() => LeaveAsync(MaxPresses);

    /// <inheritdoc cref="Leave"/>
    public static async Task LeaveAsync(int maxPresses)
    {
        using var idle = new IdleDetector();
        var controls = await idle.WaitAsync();
        var tapped = new List<string>();
        // Windows in which the back key does nothing, and windows from which it only leads into a dead end or another loop.
        var deadEnds = new HashSet<WindowType>();
        var loops = new HashSet<WindowType>();
        for (var presses = 0; !IsOutside; presses++)
        {
            if (presses == maxPresses)
                throw new InvalidOperationException($"Nothing leads out of {RootNavigator.GetRouter().Top}. Tapped: {string.Join(", ", tapped)}");
            // The last tap, for example on "Save", may have opened a question.
            var next = tapped.Count > 0 ? FindYes(controls) : null;
            var window = RootNavigator.GetRouter().Top;
            if (next == null && !loops.Contains(window))
            {
                var before = controls;
                await AppDriver.PressAsync(Key.Escape);
                controls = await idle.WaitAsync();
                next = FindYes(controls);
                var top = RootNavigator.GetRouter().Top;
                if (top != window && (deadEnds.Contains(top) || loops.Contains(top)))
                    loops.Add(window);
                if (next == null && !controls.SequenceEqual(before))
                    continue;
                if (next == null)
                    deadEnds.Add(window);
            }
            // Searched from the upper edge, where most buttons that lead on are.
            next ??= controls
                .AsEnumerable()
                .Reverse()
                .MinBy(control => tapped.Count(name => name == control.Name) - (ForwardButtons.Contains(control.Name) ? ForwardTaps : 0));
            tapped.Add(next?.Name ?? "the screen");
            await AppDriver.TapAsync(next != null ? Controls.MiddleOf(next) : new Vector2(App.Screen.Width, App.Screen.Height) / 2);
            // An empty field for a name blocks the way on.
            if (App.Ui.Focus != null)
            {
                await AppDriver.TypeAsync("a");
                await AppDriver.PressAsync(Key.Enter);
            }
            controls = await idle.WaitAsync();
        }
    }
}
