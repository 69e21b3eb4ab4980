/*
 * Checks that InstanceAnalyser reports a class that reads another's static Instance, but neither
 * one that gets the object through its constructor nor GameInstaller.
 */
using Analysers;

public class InstanceAnalyserTests
{
    [Theory]
    [InlineData("class Caller { object Ask() => Footer.Instance; }", true)]
    [InlineData("class Caller(Footer footer) { object Ask() => footer; }", false)]
    [InlineData("class GameInstaller { object Ask() => Footer.Instance; }", false)]
    public async Task Only_an_installer_reads_a_static_instance(string caller, bool isRefused)
    {
        // Footer's Again reads its own Instance, which the accepted cases thereby allow.
        var found = await Rules.FindAsync(
            new InstanceAnalyser(),
            "Tesmira.Fishing",
            ("Caller.cs", caller),
            ("Footer.cs", "class Footer { public static Footer Instance { get; } = new(); static object Again => Instance; }")
        );
        Assert.Equal(isRefused, found.Any());
    }
}
