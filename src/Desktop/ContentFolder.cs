/*
 * Picks the folders each time they are asked for, and throws if neither place has content.
 */
namespace Tesmira.Desktop;

/// <summary>Where the built content lies: beside the packaged program, else in the project's build folder.</summary>
internal static class ContentFolder
{
    public static IReadOnlyList<string> AssetRoots
    {
        get
        {
            var packaged = Path.Combine(AppContext.BaseDirectory, "content");
            if (Directory.Exists(packaged))
                return [packaged];
            // The search starts at the program's own folder and the nearest match wins: a program
            // in /p/bin/x finds /p/build/content if neither x nor bin holds one.
            for (var above = new DirectoryInfo(AppContext.BaseDirectory); above != null; above = above.Parent)
                if (Directory.Exists(Path.Combine(above.FullName, "build", "content")))
                    return [Path.Combine(above.FullName, "build", "fonts"), Path.Combine(above.FullName, "build", "content", "built-in")];
            throw new DirectoryNotFoundException("The content has not been built. ./run builds it.");
        }
    }
}
