using System.Text.Json;

namespace Tesmira.Core;

/// <summary>What the host tells the program about itself and its user.</summary>
internal class TestHostData(string document = "{}") : IAppDataAdapter
{
    private readonly AppData _data = AppData.Parse(document);

    /// <param name="document">Its sections, as <c>new { Session = … }</c>.</param>
    public TestHostData(object document)
        : this(JsonSerializer.Serialize(document)) { }

    public NativeSession Session => _data.Session;
    public NativeConfiguration Configuration => _data.Configuration;
    public NativeState NativeState => _data.NativeState;
    public LaunchOption LaunchOption => _data.LaunchOption;
    public ExperimentalSettings ExperimentalSettings => _data.ExperimentalSettings;
    public RemoteConfig RemoteConfig { get; } = new(new Dictionary<string, string>(), DateTime.UtcNow);
}
