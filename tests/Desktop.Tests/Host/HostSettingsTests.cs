/*
 * Writes a settings file with one invalid value, loads it twice, and checks that only the first
 * load reports the value and that the valid setting beside it survives both.
 */
using Tesmira.Desktop;

public sealed class HostSettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("settings-").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Theory]
    [InlineData("graphicQuality", "99")]
    [InlineData("graphicQuality", "\"Ultra\"")]
    [InlineData("targetFrameRate", "0")]
    [InlineData("language", "null")]
    [InlineData("language", "\"../en\"")]
    [InlineData("region", "7")]
    public void An_invalid_setting_gets_its_default_and_is_reported_once(string name, string value)
    {
        var file = Path.Combine(_folder, "settings.json");
        // With two dollar signs single braces are plain text, so the JSON needs no escaping.
        var text = $$"""{"{{name}}": {{value}}, "mayListen": true}""";
        File.WriteAllText(file, text);

        var settings = HostSettings.Load(file, out var invalid);

        Assert.Equivalent(new HostSettings { MayListen = true }, settings);
        // The first entry quotes the bad setting, and the second is the path of a file that holds
        // the text as it was before loading.
        Assert.Equal(($"\"{name}\": {value}", text), (invalid[0], File.ReadAllText(invalid[1])));
        Assert.True(HostSettings.Load(file, out invalid).MayListen);
        Assert.Empty(invalid);
    }
}
