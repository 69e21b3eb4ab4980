using System.Diagnostics;

namespace Tesmira.Content;

/// <summary>Runs the generators whose sources changed, then puts all results together: built-in files, bundles, master data.</summary>
internal sealed class ContentBuild(ProjectFolder project, IReadOnlyList<Generator> generators)
{
    private const string OwnCode = "src/Content/Pipeline";
    private const string Stamp = "stamp";

    private string Made => project.Made;

    /// <summary>Builds what is out of date and returns the faults, none when the content is whole.</summary>
    public IReadOnlyList<string> Run(Action<string> tell)
    {
        Directory.CreateDirectory(Made);
        foreach (var left in Directory.GetDirectories(Made).Where(folder => generators.All(g => g.Name != Path.GetFileName(folder))))
            Directory.Delete(left, recursive: true);

        foreach (var wave in generators.GroupBy(generator => generator.IsLast).OrderBy(wave => wave.Key))
        {
            var faults = wave.AsParallel()
                .AsOrdered()
                .WithDegreeOfParallelism(4)
                .Select(generator => MakeIfChanged(generator, tell))
                .OfType<string>()
                .ToList();
            if (faults.Count > 0)
                return faults;
        }

        var files = generators.SelectMany(FilesOf).ToList();
        var index = new ContentIndex(files);
        if (index.Faults.Count > 0)
            return index.Faults;

        Mirror.Update(Path.Combine(project.Output, ContentOutput.BuiltInFolder), files.Where(file => In(file, ContentOutput.BuiltInFolder)));
        var version = new BundlePacker(Path.Combine(project.Output, ContentOutput.BundleFolder), Made).Pack(files, index);
        Mirror.Update(Path.Combine(project.Output, ContentOutput.MasterFolder), files.Where(file => In(file, ContentOutput.MasterFolder)));
        tell($"{files.Count} files, bundle list {version}");
        return AskedRows.Missing(Path.Combine(project.Content, "asked.csv"), index);
    }

    private string? MakeIfChanged(Generator generator, Action<string> tell)
    {
        var folder = Path.Combine(Made, generator.Name);
        var stamp = StampOf(generator);
        try
        {
            var now = SourceStamp.Of(project.Root, generator.Sources.Append(OwnCode));
            if (generator.IsLast)
                now += string.Concat(generators.Where(other => !other.IsLast).Select(other => "\n" + File.ReadAllText(StampOf(other))));
            if (File.Exists(stamp) && File.ReadAllText(stamp) == now)
                return null;
            var watch = Stopwatch.StartNew();
            if (Directory.Exists(folder))
                Directory.Delete(folder, recursive: true);
            Directory.CreateDirectory(folder);
            generator.Make(project, new ContentOutput(folder));
            File.WriteAllText(stamp, now); // last, so that a failed run counts as not made
            tell($"{generator.Name}: {watch.Elapsed.TotalSeconds:0.0} s");
            return null;
        }
        catch (Exception error) when (Origin(error) is ContentException fault)
        {
            return $"{generator.Name}: {fault.Message}";
        }
    }

    private string StampOf(Generator generator) => Path.Combine(Made, generator.Name, Stamp);

    private static Exception Origin(Exception error) => error is AggregateException several ? Origin(several.InnerExceptions[0]) : error;

    private IEnumerable<MadeFile> FilesOf(Generator generator)
    {
        var folder = Path.Combine(Made, generator.Name);
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            var path = Path.GetRelativePath(folder, file).Replace('\\', '/');
            if (path == Stamp)
                continue;
            var parts = path.Split('/', 3);
            yield return parts[0] == ContentOutput.BundleFolder
                ? new MadeFile(generator.Name, file, parts[1].Replace('+', '/'), parts[2])
                : new MadeFile(generator.Name, file, null, path);
        }
    }

    private static bool In(MadeFile file, string folder) => file.Bundle == null && file.Path.StartsWith(folder + "/");
}
