using System.Diagnostics;

namespace Tesmira.Content;

/// <summary>Runs the generators whose sources changed, then puts all results together: built-in files, bundles, master data.</summary>
internal sealed class ContentBuild(ProjectFolder project, IReadOnlyList<Generator> generators)
{
    private const string OwnCode = "src/Content/Pipeline";
    private const string Stamp = "stamp";
    private const string BundleStamp = "bundle-stamp";

    private string Made => project.Made;

    /// <summary>Builds what is out of date and returns the faults, none when the content is whole.</summary>
    public IReadOnlyList<string> Run(Action<string> tell)
    {
        Directory.CreateDirectory(Made);
        foreach (var left in Directory.GetDirectories(Made).Where(folder => generators.All(g => g.Name != Path.GetFileName(folder))))
            Directory.Delete(left, recursive: true);

        var first = generators.Where(generator => !generator.IsLast).ToList();
        var faults = Make(first, tell);
        if (faults.Count > 0)
            return faults;
        var last = generators.Where(generator => generator.IsLast && !IsMade(generator)).ToList();
        if (last.Count > 0)
        {
            PutTogether([.. first.SelectMany(FilesOf)]); // so that they can use it as the program does
            faults = Make(last, tell);
        }
        if (faults.Count > 0)
            return faults;

        var files = generators.SelectMany(FilesOf).ToList();
        var index = new ContentIndex(files);
        if (index.Faults.Count > 0)
            return index.Faults;
        tell($"{files.Count} files, bundle list {PutTogether(files, index)}");
        return [.. AskedRows.Missing(Path.Combine(project.Content, "asked.csv"), index), .. AskedByItems.Missing(project, index)];
    }

    private List<string> Make(IReadOnlyList<Generator> some, Action<string> tell) =>
        [
            .. some.Where(generator => !IsMade(generator))
                .AsParallel()
                .AsOrdered()
                .WithDegreeOfParallelism(4)
                .Select(generator => FaultOf(generator, tell))
                .OfType<string>(),
        ];

    private string? FaultOf(Generator generator, Action<string> tell)
    {
        var folder = Path.Combine(Made, generator.Name);
        try
        {
            var watch = Stopwatch.StartNew();
            var sources = SourcesOf(generator);
            if (Directory.Exists(folder))
                Directory.Delete(folder, recursive: true);
            Directory.CreateDirectory(folder);
            generator.Make(project, new ContentOutput(folder));
            if (ModelCheck.Faults(project, folder) is { Count: > 0 } faults)
                throw new ContentException(string.Join('\n', faults));
            File.WriteAllText(
                Path.Combine(folder, BundleStamp),
                SourceStamp.Of(folder, Directory.GetDirectories(folder, ContentOutput.BundleFolder))
            );
            File.WriteAllText(StampOf(generator), sources); // last, so that a failed run counts as not made
            tell($"{generator.Name}: {watch.Elapsed.TotalSeconds:0.0} s");
            return null;
        }
        catch (Exception error) when (Origin(error) is ContentException fault)
        {
            return $"{generator.Name}: {fault.Message}";
        }
    }

    private bool IsMade(Generator generator) => File.Exists(StampOf(generator)) && File.ReadAllText(StampOf(generator)) == SourcesOf(generator);

    /// <summary>What comes last photographs what lies in bundles; a new text or template is no reason to do that again.</summary>
    private string SourcesOf(Generator generator)
    {
        var sources = SourceStamp.Of(project.Root, generator.Sources.Append(OwnCode));
        return generator.IsLast
            ? sources
                + string.Concat(
                    generators.Where(other => !other.IsLast).Select(other => "\n" + File.ReadAllText(Path.Combine(Made, other.Name, BundleStamp)))
                )
            : sources;
    }

    /// <summary>Fills the folders that the program, its servers and its tests read. Returns the version of the bundles.</summary>
    private string PutTogether(IReadOnlyList<MadeFile> files, ContentIndex? index = null)
    {
        Mirror.Update(Path.Combine(project.Output, ContentOutput.BuiltInFolder), files.Where(file => In(file, ContentOutput.BuiltInFolder)));
        Mirror.Update(Path.Combine(project.Output, ContentOutput.MasterFolder), files.Where(file => In(file, ContentOutput.MasterFolder)));
        return new BundlePacker(Path.Combine(project.Output, ContentOutput.BundleFolder), Made).Pack(files, index ?? new ContentIndex(files));
    }

    private string StampOf(Generator generator) => Path.Combine(Made, generator.Name, Stamp);

    private static Exception Origin(Exception error) => error is AggregateException several ? Origin(several.InnerExceptions[0]) : error;

    private IEnumerable<MadeFile> FilesOf(Generator generator)
    {
        var folder = Path.Combine(Made, generator.Name);
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            var path = Path.GetRelativePath(folder, file).Replace('\\', '/');
            if (path is Stamp or BundleStamp)
                continue;
            var parts = path.Split('/', 3);
            yield return parts[0] == ContentOutput.BundleFolder
                ? new MadeFile(generator.Name, file, parts[1].Replace('+', '/'), parts[2])
                : new MadeFile(generator.Name, file, null, path);
        }
    }

    private static bool In(MadeFile file, string folder) => file.Bundle == null && file.Path.StartsWith(folder + "/");
}
