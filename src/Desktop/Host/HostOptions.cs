namespace Tesmira.Desktop;

/// <summary>The host's start-up options. They override the user's settings of the same name for this run.</summary>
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

    /// <summary>Whether a new user chooses an avatar first. Others go Home at once, with a ready-made one.</summary>
    public bool RequiresSignUp { get; init; }

    /// <summary>Sets the user's coins at sign-in; null leaves them as they are.</summary>
    public int? Coins { get; init; }

    /// <summary>Whether this program starts the servers. Off if somebody else runs them for this folder, and may restart them.</summary>
    public bool StartsServers { get; init; } = true;

    /// <summary>Commands that change how the servers behave, such as "delay 2000".</summary>
    public IReadOnlyList<string> ServerCommands { get; init; } = [];

    public string UserFolder => Path.Combine(DataFolder, "users", User);

    public string SettingsFile => Path.Combine(UserFolder, "settings.json");
}
