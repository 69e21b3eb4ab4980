using System.Reflection;

namespace Tesmira.Core;

/// <summary>What the program, the content build and the tests agree on before the engine starts.</summary>
public static class AppSetup
{
    /// <summary>Options with our layers and the built-in content, and with the components of the named assemblies.</summary>
    public static AppOptions MakeOptions(params ReadOnlySpan<Assembly> assemblies) =>
        new()
        {
            Title = "Tesmira",
            Background = new Color(0.918f, 0.941f, 0.984f),
            Layers = Layer.All,
            AssetRoots = [Path.Combine(ContentFolder, "built-in")],
            ComponentAssemblies = [typeof(AppSetup).Assembly, .. assemblies],
        };

    /// <summary>The options with every bundle of the built content as if it were built in, for tools that look at all of the content.</summary>
    public static AppOptions WithAllBundles(this AppOptions options) =>
        options with
        {
            AssetRoots = [.. options.AssetRoots, .. Directory.GetFiles(Path.Combine(ContentFolder, "bundles"), "*.zip", SearchOption.AllDirectories)],
        };

    /// <summary>The built content: the folder "content" beside a packaged program, else the nearest "build/content" above it.</summary>
    public static string ContentFolder { get; } = FindContent();

    private static string FindContent()
    {
        var packaged = Path.Combine(AppContext.BaseDirectory, "content");
        if (Directory.Exists(packaged))
            return packaged;
        for (var folder = new DirectoryInfo(AppContext.BaseDirectory); folder != null; folder = folder.Parent)
            if (Directory.Exists(Path.Combine(folder.FullName, "build", "content")))
                return Path.Combine(folder.FullName, "build", "content");
        throw new DirectoryNotFoundException("The content is not built yet. ./run and ./test build it.");
    }
}
