namespace Tesmira.Desktop;

/// <summary>What the host must know before it starts.</summary>
/// <param name="DataFolder">Shared by all users: the servers and a folder for each user.</param>
/// <param name="Language">Wins over the user's settings.</param>
internal sealed record HostOptions(string DataFolder, string User, string? Language)
{
    public string UserFolder => Path.Combine(DataFolder, "users", User);

    public string SettingsFile => Path.Combine(UserFolder, "settings.json");
}
