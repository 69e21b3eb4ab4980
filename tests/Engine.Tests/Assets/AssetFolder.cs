/*
 * Gives a test a temporary directory that it fills with chained With calls and hands to an app,
 * either as the directory itself or as the archive that Zip makes of it. Files added after Zip are
 * not in that archive, and Dispose deletes both.
 */
using System.IO.Compression;
using System.Text;

namespace Engine.Tests;

/// <summary>A folder of small files for one test.</summary>
public sealed class AssetFolder : IDisposable
{
    public string Path { get; } = Directory.CreateTempSubdirectory("engine-tests-").FullName;

    public AssetFolder With(string path, string text) => With(path, Encoding.UTF8.GetBytes(text));

    public AssetFolder With(string path, byte[] bytes)
    {
        var file = System.IO.Path.Combine(Path, path);
        Directory.CreateDirectory(System.IO.Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, bytes);
        return this;
    }

    /// <summary>Packs the folder beside itself.</summary>
    public string Zip()
    {
        ZipFile.CreateFromDirectory(Path, Path + ".zip");
        return Path + ".zip";
    }

    public TestApp Start(params string[] layers) =>
        TestApp.Start(
            new AppOptions
            {
                AssetRoots = [Path],
                ComponentAssemblies = [typeof(AssetFolder).Assembly],
                Layers = ["Default", .. layers],
            }
        );

    public void Dispose()
    {
        Directory.Delete(Path, recursive: true);
        // Does nothing when Zip was never called, since File.Delete accepts a missing file.
        File.Delete(Path + ".zip");
    }
}
