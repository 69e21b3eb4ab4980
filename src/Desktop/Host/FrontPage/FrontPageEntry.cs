namespace Tesmira.Desktop;

/// <summary>A tile of the front page.</summary>
/// <param name="Name">Journeys tap it with "Entry" behind it.</param>
/// <param name="Icon">As "Icons/fish_fill".</param>
/// <param name="Label">The key of its text.</param>
/// <param name="Order">From 10 for what is used daily to 90 for upkeep.</param>
/// <param name="Open">Launches the view, or shows a screen of the host.</param>
/// <param name="Needs">The tile is there as soon as this window is.</param>
internal sealed record FrontPageEntry(string Name, string Icon, string Label, int Order, Action Open, WindowType Needs = WindowType.None);
