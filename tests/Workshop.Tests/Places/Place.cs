namespace Tesmira.Workshop;

/// <summary>Where something can open: a file of steps that leads several users there.</summary>
internal sealed record Place(string Name, IReadOnlyList<JourneyLine> Road)
{
    private static readonly string Folder = Path.Combine(JourneyList.Folder, "Places");

    public IReadOnlyList<string> Users => [.. Road.SelectMany(static line => line.Users).Distinct()];

    public static IEnumerable<string> Names =>
        Directory.GetFiles(Folder, "*.steps").Select(static file => Path.GetFileNameWithoutExtension(file)).Order();

    public static Place Read(string name) => new(name, JourneyFile.Read(Path.Combine(Folder, name + ".steps"), "owner"));
}
