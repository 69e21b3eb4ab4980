namespace Tesmira.Desktop;

/// <summary>A tile of the front page.</summary>
/// <param name="Name">Journeys tap the tile by this name with "Entry" appended.</param>
/// <param name="Icon">Such as "Icons/fish_fill".</param>
/// <param name="Label">The key of its text.</param>
/// <param name="Order">Its position among the tiles: from 10 for what is used daily; from <see cref="FirstDeveloperOrder"/> on only developers see it.</param>
/// <param name="Open">Launches the view, or shows a screen of the host.</param>
internal sealed record FrontPageEntry(string Name, string Icon, string Label, int Order, Action Open)
{
    public const int FirstDeveloperOrder = 90;

    /// <summary>What waits behind the tile, which then has a dot; empty if nothing does.</summary>
    public string News { get; init; } = "";

    /// <summary>Opens one of the view's windows.</summary>
    public static FrontPageEntry Of(EntryPoint entry) =>
        new(entry.LaunchOption, entry.Tile!.Icon, entry.Tile.Label, entry.Tile.Order, () => HostApp.Current.Launch(entry.LaunchOption));

    public Sprite LoadIcon() => App.Assets.Load<Sprite>(Icon) ?? throw new InvalidOperationException($"There is no {Icon}.");
}
