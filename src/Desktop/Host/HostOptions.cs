namespace Tesmira.Desktop;

/// <summary>What the host must know before it starts. What stands in the user's settings too wins over them, for this run.</summary>
internal sealed record HostOptions
{
    /// <summary>Shared by all users: the servers and a folder for each user.</summary>
    public string DataFolder { get; init; } =
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData, Environment.SpecialFolderOption.Create), "Tesmira");
    public string User { get; init; } = "me";
    public string? Language { get; init; }
    public string? Region { get; init; }
    public GraphicQuality? GraphicQuality { get; init; }

    /// <summary>Whether the servers answer this session's developer calls.</summary>
    public bool IsDebug { get; init; }

    /// <summary>Whether a new user chooses an avatar first. Others go Home at once, in a ready-made one.</summary>
    public bool AsksNewcomers { get; init; }

    /// <summary>What the user has from now on; null leaves it to the servers.</summary>
    public int? Coins { get; init; }

    /// <summary>Off when somebody else runs them for this folder, who may also start them anew.</summary>
    public bool StartsServers { get; init; } = true;

    /// <summary>How the servers are to behave, as "delay 2000".</summary>
    public IReadOnlyList<string> ServerCommands { get; init; } = [];

    public string UserFolder => Path.Combine(DataFolder, "users", User);

    public string SettingsFile => Path.Combine(UserFolder, "settings.json");
}
