/*
 * Tests the build as a whole: which missing things it reports, what it makes again and which files
 * it leaves in place. The constructor lays down a small project without faults, and each test then
 * changes or adds one file and builds once more. Small generators at the end count their own runs,
 * so a test keeps the same instance over several builds and compares the counts. What the build
 * remembers between runs belongs to the project's folder, which each test has to itself.
 */
namespace Tesmira.Content;

/// <summary>A small project of its own, whose content the real build puts together and checks.</summary>
public sealed class ContentBuildTests : IDisposable
{
    /// <summary>
    /// Needs nothing but Look/Button, which the constructor writes, so it causes no fault by
    /// itself.
    /// </summary>
    private const string Sound = """<Object name="Home"><Use template="Look/Button" /></Object>""";

    private readonly TestProject _project = new();

    public ContentBuildTests()
    {
        Write("content/asked/home.csv", "path, needed by\nLook/Button, every window");
        Write("content/built-in/Tesmira/Localize/en/string.json", """{ "hello": "Hello" }""");
        // One text exists in Japanese only, for the case that asks for it in every language.
        Write("content/built-in/Tesmira/Localize/ja/string.json", """{ "hello": "やあ", "only_here": "ここだけ" }""");
        Write("content/built-in/Look/Button.xml", """<Object name="Button" />""");
        Write("content/built-in/Home.xml", Sound);
    }

    [Fact]
    public void Valid_content_has_no_faults() => Assert.Empty(Build());

    [Theory]
    [InlineData("content/asked/home.csv", "path, needed by\nLook/Lamp, the night", "Nobody makes Look/Lamp, which the night needs.")]
    [InlineData(
        "content/avatars/items.csv",
        "code, name, category, recipe, F001 id, M001 id, part ids\nFl0002, Wood, None, None, 7, , Floor:7",
        "Nobody makes Assets/Tesmira/AssetBundle/Prefabs/Background/Floor/Fl0002_Wood_Floor.prefab, which the item Fl0002_Wood needs."
    )]
    [InlineData("content/built-in/Home.xml", """<Use template="Look/Lamp" />""", "Nobody makes Look/Lamp, which built-in/Home.xml:1 needs.")]
    [InlineData(
        "content/built-in/Home.xml",
        """<Object name="Home"><Image sprite="Look/Lamp" /></Object>""",
        "Nobody makes Look/Lamp, which built-in/Home.xml:1 needs."
    )]
    [InlineData(
        "content/built-in/Home.xml",
        """<Material shader="Toon/Lamp" />""",
        "Nobody makes the shader Toon/Lamp, which built-in/Home.xml:1 needs."
    )]
    [InlineData(
        "content/built-in/Home.xml",
        """<Object name="Home"><LocalisedText key="only_here" /></Object>""",
        "Nobody makes the text \"only_here\" in every language, which built-in/Home.xml:1 needs."
    )]
    [InlineData("content/built-in/Home.xml", "<Object", "built-in/Home.xml cannot be read")]
    public void A_missing_asset_or_text_is_reported_with_the_place_that_needs_it(string file, string content, string fault)
    {
        // Mostly replaces a file of the valid project, so the one fault must come from this
        // content. StartsWith leaves the rest of the message open, such as the details of a file
        // that cannot be read.
        Write(file, content);
        Assert.StartsWith(fault, Assert.Single(Build()));
    }

    [Fact]
    public void Only_what_changed_is_made_again()
    {
        Write("content/words.txt", "hello");
        var words = new Words("content/words.txt");
        var others = new Words("content/asked/home.csv");
        var first = Bundles();
        Assert.Equal(first, Bundles());
        // Two builds have run, but each generator only once: the second found its source
        // unchanged.
        Assert.Equal((1, 1), (words.Times, others.Times));

        Write("content/words.txt", "good bye");
        Assert.NotEqual(first, Bundles());
        // Only the generator whose source was rewritten has run again.
        Assert.Equal((2, 1), (words.Times, others.Times));

        // The list's version is a hash of what it lists: old content has its old version again.
        Write("content/words.txt", "hello");
        Assert.Equal(first, Bundles());

        string Bundles()
        {
            // The ContentBuild is new each time and carries nothing over, while the two generators
            // are reused so that their counts add up.
            Assert.Empty(new ContentBuild(_project.Folder, [new FinishedFiles(), words, others]).Run(_ => { }));
            return BundlePacker.SourceOf(Path.Combine(_project.Folder.Output, ContentOutput.BundleFolder)).Version;
        }
    }

    [Theory]
    [InlineData("content/built-in/Home.xml", """<Object name="Home" />""", 1)]
    [InlineData("content/bundled/Lamp.prefab.xml", """<Object name="Lamp" />""", 1)]
    [InlineData("content/bundled.txt", "another hat", 2)]
    public void Photographs_are_retaken_only_when_their_subject_has_changed(string file, string content, int times)
    {
        // Hats turns this text into a bundle, and of the three cases only the one that rewrites it
        // leads to a second photograph. A changed window or an additional prefab leaves the count
        // at 1.
        Write("content/bundled.txt", "a hat");
        var photographer = new Photographer();
        Assert.Empty(_project.Build(new Hats(), photographer));
        Write(file, content);
        Assert.Empty(_project.Build(new Hats(), photographer));
        Assert.Equal(times, photographer.Times);
    }

    [Fact]
    public void A_running_program_can_still_load_its_bundles_during_a_build()
    {
        Write("content/bundled.txt", "a hat");
        var photographer = new Photographer();
        Assert.Empty(_project.Build(new Hats(), photographer));
        var before = Files();
        Write("content/bundled.txt", "another hat");
        // Set after the first build, so it runs only in the second, in the middle of it. Subset
        // takes the larger set first: every file from before must still be there while the
        // photographer works.
        photographer.Taking = () => Assert.Subset(Files().ToHashSet(), before.ToHashSet());
        Assert.Empty(_project.Build(new Hats(), photographer));
        // Proves that the callback was reached; if the photographer were skipped, the check inside
        // it would never have run.
        Assert.Equal(2, photographer.Times);
        // The running program may also request bundles that it has not used yet.
        Assert.Subset(Zips(Files()), Zips(before));

        // Paths are relative to the output folder and cover all kinds of output, not only bundles.
        string[] Files() =>
            Array.ConvertAll(
                Directory.GetFiles(_project.Folder.Output, "*", SearchOption.AllDirectories),
                file => Path.GetRelativePath(_project.Folder.Output, file)
            );

        // Compares names without their folders, so a bundle may move within the output and still
        // count as present.
        static HashSet<string> Zips(string[] files) =>
            [.. files.Where(static file => file.EndsWith(".zip")).Select(static file => Path.GetFileName(file))];
    }

    public void Dispose() => _project.Dispose();

    private IReadOnlyList<string> Build() => _project.Build();

    private void Write(string path, string text) => _project.Write(path, text);

    /// <summary>Puts one file into a bundle of its own.</summary>
    private sealed class Words(string source) : Generator
    {
        public int Times { get; private set; }

        /// <summary>
        /// Two instances take part in one build, so each takes its name, and with it its bundle,
        /// from its own source.
        /// </summary>
        public override string Name => Path.GetFileNameWithoutExtension(source);

        public override IReadOnlyList<string> Sources => [source];

        public override void Make(ProjectFolder project, ContentOutput output)
        {
            Times++;
            output.WriteBundled(Name, $"Assets/{Path.GetFileName(source)}", File.ReadAllText(Path.Combine(project.Root, source)));
        }
    }

    private sealed class Hats : Generator
    {
        public override IReadOnlyList<string> Sources => ["content/bundled.txt"];

        /// <summary>
        /// Reads the source on each run, so a rewritten text reaches the bundle.
        /// </summary>
        public override void Make(ProjectFolder project, ContentOutput output) =>
            output.WriteBundled("hats", "Hat.txt", File.ReadAllText(Path.Combine(project.Root, Sources[0])));
    }

    private sealed class Photographer : Generator
    {
        public int Times { get; private set; }

        public Action? Taking { get; set; }

        public override bool RunsLast => true;
        /// <summary>
        /// Has no sources of its own, so a retake has to come from what the other generators made.
        /// </summary>
        public override IReadOnlyList<string> Sources => [];

        public override void Make(ProjectFolder project, ContentOutput output)
        {
            Times++;
            Taking?.Invoke();
            // Writes one file of each kind, built-in, served and bundled, so that the comparison
            // of output files covers all three.
            output.WriteBuiltIn("Photo.txt", "a photo");
            output.WriteServed("photo.txt", "a photo"u8);
            output.WriteBundled("photos", "Photo.txt", "a photo");
        }
    }
}
