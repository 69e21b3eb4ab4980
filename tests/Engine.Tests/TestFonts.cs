/// <summary>The app's fonts, as tools/npm lays them out before the tests are built.</summary>
internal static class TestFonts
{
    /// <summary>For <see cref="AppOptions.AssetRoots"/>.</summary>
    public static string Root { get; } = Find(AppContext.BaseDirectory);

    public static string Folder => Path.Combine(Root, "Fonts");

    private static string Find(string folder)
    {
        var fonts = Path.Combine(folder, "build", "fonts");
        return Directory.Exists(fonts)
            ? fonts
            : Find(Path.GetDirectoryName(Path.TrimEndingDirectorySeparator(folder)) ?? throw new DirectoryNotFoundException("build/fonts"));
    }
}
