/*
 * Runs journey steps and reads journey files without starting the program itself. ShowScene writes
 * a small scene into a temporary folder, which is also the asset root of an app in the test
 * process, and the step tests hand single steps to a Journey and wait for its answer: null for
 * success or the reason for the failure. The last test needs no app and only checks which users
 * JourneyFile gives each line to. Dispose removes the folder after each test.
 */
using Tesmira.Desktop;

public sealed class JourneyTests : IDisposable
{
    /// <summary>
    /// Later siblings are drawn over earlier ones, so Cover (200 by 100) hides Covered (100 by 48)
    /// at the same edge. OkButton is centred on 375 by 667, which is why "tap 187 333" hits it.
    /// </summary>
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
    [InlineData("tap OkButton\nsee Counter\ntext Counter once\ngone Nobody\ntap 187 333\nkey Escape", null)]
    [InlineData("text Counter twice", "shows \"Tapped once\"")]
    [InlineData("tap Covered", "'Cover' lies over")]
    [InlineData("drag 1 2 3", "is written")]
    [InlineData("dance", "Unknown step")]
    public void A_step_that_fails_says_why(string steps, string? failure)
    {
        using var app = ShowScene();
        var journey = new Journey(_folder);

        // The query is lazy: steps run one by one, and none runs after the first that gives a
        // reason.
        var actual = steps.Split('\n').Select(step => app.Finish(journey.TryAsync(step), withinSeconds: 100)).FirstOrDefault(why => why != null);

        Assert.Contains(failure ?? "nothing", actual ?? "nothing");
    }

    [Fact]
    public void A_button_that_slips_away_under_the_finger_is_tapped_again()
    {
        using var app = ShowScene();
        var button = App.Scene.Find("OkButton")!;
        var clicks = 0;
        // The first press moves the button by 100, more than its height of 48, so that finger is
        // released beside it. Take(1) lets the second attempt succeed, hence one click.
        button.On(PointerAction.Press).Take(1).Subscribe(_ => button.Rect.Position += new Vector2(0, 100));
        button.Require<Button>().Clicked.Subscribe(_ => clicks++);

        Assert.Null(app.Finish(new Journey(_folder).TryAsync("tap OkButton")));

        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Steps_go_to_the_programs_named_last_and_an_included_file_does_not_change_that()
    {
        File.WriteAllText(Path.Combine(_folder, "road.steps"), "two\ncid: three");
        // "two" inherits ann and ben from the including file, while "cid:" holds only until
        // road.steps ends, so "four" goes back to ann and ben.
        File.WriteAllText(Path.Combine(_folder, "a.journey"), "# ann: no\nzero\nann, ben: type a: b # no\ninclude road.steps\nfour");

        var lines = JourneyFile.Read(Path.Combine(_folder, "a.journey"), "first").Select(line => $"{string.Join('+', line.Users)} {line.Step}");

        Assert.Equal(["first zero", "ann+ben type a: b", "ann+ben two", "cid three", "ann+ben four"], lines);
    }

    private TestApp ShowScene()
    {
        File.WriteAllText(Path.Combine(_folder, "Scene.xml"), Scene);
        var app = TestApp.Start(new AppOptions { AssetRoots = [_folder] });
        app.Finish(App.Scene.LoadAsync("Scene"));
        app.Frames();
        return app;
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);
}
