namespace Benchmarks;

/// <summary>The app's fonts, as tools/npm lays them out before this is built.</summary>
internal static class Fonts
{
    public static AppOptions Options { get; } = new() { AssetRoots = [Find(AppContext.BaseDirectory)] };

    private static string Find(string folder) =>
        Directory.Exists(Path.Combine(folder, "build", "fonts")) ? Path.Combine(folder, "build", "fonts") : Find(Path.GetDirectoryName(folder)!);
}
