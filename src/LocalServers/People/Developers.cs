namespace Tesmira.LocalServers;

/// <summary>Who may open the debug menu in an ordinary session: the users whose ids are listed in "servers/developers.txt", one per line.</summary>
internal sealed class Developers(ServerOptions options) : IFeature
{
    private readonly string _file = Path.Combine(options.DataFolder, "servers", "developers.txt");

    public void Map(Routes routes) => routes.Commands.Add("developer", (User user) => File.AppendAllLines(_file, [user.Id]));

    public bool Include(User user) => File.Exists(_file) && File.ReadLines(_file).Any(line => line.Trim() == user.Id);
}
