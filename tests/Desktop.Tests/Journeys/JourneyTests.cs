using Tesmira.Desktop;

public sealed class JourneyTests : IDisposable
{
    private const string Scene = """
        <Object name="Scene">
          <Object name="Canvas" anchor="fill">
            <Canvas referenceSize="375 667" />
            <Object name="OkButton" anchor="center" size="100 48"><Button /><Image /></Object>
            <Object name="Veil" anchor="bottom-fill" size="0 200">
              <Image />
            </Object>
            <Object name="Counter" anchor="top" size="300 40"><PlainText text="Tapped once" /></Object>
            <Object name="Covered" anchor="bottom" size="100 48"><Button /><Image /></Object>
            <Object name="Cover" anchor="bottom" size="200 100"><Image /></Object>
          </Object>
        </Object>
        """;

    private readonly string _folder = Directory.CreateTempSubdirectory("journey-").FullName;

    [Theory]
    [InlineData(
        "# a comment\n\ntap OkButton # and another\nsee Counter\ntext Counter once\ngone Nobody\ntap 187 333\nkey Escape\npicture seen.png",
        true
    )]
    [InlineData("text Counter twice", false)]
    [InlineData("tap Covered", false)]
    [InlineData("drag 1 2 3", false)]
    [InlineData("dance", false)]
    public void The_program_follows_the_steps_and_ends_with_the_first_that_fails(string steps, bool succeeds)
    {
        File.WriteAllText(Path.Combine(_folder, "Scene.xml"), Scene);
        var file = Path.Combine(_folder, "test.journey");
        File.WriteAllText(file, steps);
        using var app = TestApp.Start(new AppOptions { AssetRoots = [_folder] });
        app.Finish(App.Scene.LoadAsync("Scene"));

        Assert.Equal(succeeds, app.Finish(Journey.RunAsync(file), withinSeconds: 100));
        Assert.Equal(succeeds, File.Exists(Path.Combine(_folder, "seen.png")));
        Assert.Equal(!succeeds, File.Exists(Path.Combine(_folder, "test.failed.png")));
    }

    [Theory]
    [InlineData("Greeting")]
    [InlineData("Dialogs")]
    public void The_test_scenes_answer(string scene)
    {
        using var app = TestApp.Start(ProgramOptions.Read(["--size", "270x480", "--data", _folder]).ForApp());
        app.Finish(App.Scene.LoadAsync("TestScenes/" + scene));
        var journey = Journey.RunAsync(Path.Combine(AppContext.BaseDirectory, "Journeys", scene.ToLowerInvariant() + ".journey"));
        Assert.True(app.Finish(journey, withinSeconds: 100));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);
}
