namespace Tesmira.Content;

/// <summary>A small project of its own, whose content the real build puts together and checks.</summary>
public sealed class ContentBuildTests : IDisposable
{
    private const string Sound = """<Object name="Home"><Use template="Look/Button" /></Object>""";

    private readonly ProjectFolder _project = new(Directory.CreateTempSubdirectory("content-").FullName);

    public ContentBuildTests()
    {
        Write("src/Content/Pipeline/Any.cs", "");
        Write("content/asked.csv", "path, needed by\nLook/Button, every window");
        Write("content/avatars/items.csv", "code, name, category, recipe, F001 id, M001 id, part ids");
        Write("content/built-in/Tesmira/Localize/en/string.json", """{ "hello": "Hello" }""");
        Write("content/built-in/Tesmira/Localize/ja/string.json", """{ "hello": "やあ", "only_here": "ここだけ" }""");
        Write("content/built-in/Look/Button.xml", """<Object name="Button" />""");
        Write("content/built-in/Home.xml", Sound);
    }

    [Fact]
    public void Sound_content_is_built() => Assert.Empty(Build());

    [Theory]
    [InlineData("content/asked.csv", "path, needed by\nLook/Lamp, the night", "Nobody makes Look/Lamp, which the night needs.")]
    [InlineData(
        "content/avatars/items.csv",
        "code, name, category, recipe, F001 id, M001 id, part ids\nFl0002, Wood, None, None, 7, , Floor:7",
        "Nobody makes Assets/Tesmira/AssetBundle/Prefabs/Background/Floor/Fl0002_Wood_Floor.prefab, which the item Fl0002_Wood needs."
    )]
    [InlineData("content/built-in/Home.xml", """<Use template="Look/Lamp" />""", "Nobody makes Look/Lamp, which built-in/Home.xml needs.")]
    [InlineData(
        "content/built-in/Home.xml",
        """<Object name="Home"><Image sprite="Look/Lamp" /></Object>""",
        "Nobody makes Look/Lamp, which built-in/Home.xml needs."
    )]
    [InlineData(
        "content/built-in/Home.xml",
        """<Material shader="Toon/Lamp" />""",
        "Nobody makes the shader Toon/Lamp, which built-in/Home.xml needs."
    )]
    [InlineData(
        "content/built-in/Home.xml",
        """<Object name="Home"><LocalisedText key="only_here" /></Object>""",
        "Nobody makes the text \"only_here\" in every language, which built-in/Home.xml needs."
    )]
    [InlineData("content/built-in/Home.xml", "<Object", "built-in/Home.xml cannot be read")]
    public void What_leads_nowhere_is_told_with_what_needs_it(string file, string content, string fault)
    {
        Write(file, content);
        Assert.StartsWith(fault, Assert.Single(Build()));
    }

    public void Dispose() => Directory.Delete(_project.Root, recursive: true);

    private IReadOnlyList<string> Build() => new ContentBuild(_project, [new BuiltInFiles()]).Run(_ => { });

    private void Write(string path, string text)
    {
        var file = Path.Combine(_project.Root, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
