namespace Tesmira.Features;

/// <summary>All that the program knows about a window. Its feature's installer registers it with <see cref="AbstractPresenterFactory"/>.</summary>
/// <param name="Type">The type by which other code opens the window.</param>
/// <param name="Template">Returns the path of its template; called each time the window opens.</param>
public sealed record WindowDefinition(WindowType Type, Func<string> Template)
{
    public WindowDefinition(WindowType type, string template)
        : this(type, () => template) { }

    /// <summary>What the host and its analytics call the screen.</summary>
    public Func<string> ScreenName { get; init; } = static () => "Unknown";

    /// <summary>Emits when the screen's name may have changed while the window is open.</summary>
    public Observable<Unit> Renamed { get; init; } = Observable.Empty<Unit>();

    /// <summary>Whether the display stays on while the window is on top.</summary>
    public bool KeepsScreenOn { get; init; }

    /// <summary>Whether a tap beside the window's interface, or the host's over it, hides that interface.</summary>
    public bool HidesOnTap { get; init; }

    /// <summary>Whether the window is light at the top, so that the host's status bar must be dark.</summary>
    public bool HasDarkStatusBar { get; init; }

    /// <summary>The launch options with which the host opens this window.</summary>
    public IReadOnlyList<EntryPoint> EntryPoints { get; init; } = [];
}

/// <summary>A launch option that leads to a window.</summary>
/// <param name="LaunchOption">The option's type.</param>
public sealed record EntryPoint(string LaunchOption)
{
    /// <summary>Opens the window in place of all others.</summary>
    public Action<Router, WindowType> Open { get; init; } = static (router, window) => router.ResetTo(window);

    /// <summary>Whether the Download window comes first, however fresh the content is.</summary>
    public bool BeginsWithDownload { get; init; }

    /// <summary>The host's front page offers the option with this tile; null when the user must choose something first.</summary>
    public EntryTile? Tile { get; init; }
}

/// <param name="Icon">The icon's path, such as "Icons/fish_fill".</param>
/// <param name="Label">The key of its text.</param>
/// <param name="Order">From 10 for what is used daily to 90 for upkeep.</param>
public sealed record EntryTile(string Icon, string Label, int Order);
