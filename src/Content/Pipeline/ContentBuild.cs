/*
 * Brings the generators' results up to date in stages, because photographs need the things they
 * show. Build makes what is missing among the ordinary generators, then MakeThings and
 * TakePhotographs run those that come last, and Assemble fills the output folders from the cache.
 * Each stage returns its faults as messages, and a later stage starts only when the ones it builds
 * on had none. A generator must be located in the cache before the cache is asked whether it has
 * its result.
 */
using System.Collections.Concurrent;
using System.Diagnostics;

namespace Tesmira.Content;

/// <summary>Runs the generators whose results the cache lacks, then puts everything together: built-in files, bundles, master data.</summary>
internal sealed class ContentBuild(ProjectFolder project, IReadOnlyList<Generator> generators)
{
    /// <summary>Builds what is out of date and returns the faults, none when the content is whole.</summary>
    public IReadOnlyList<string> Run(Action<string> log) => Try(() => Build(log));

    /// <summary>Builds only what photographs are taken of, to look at it soon after a change. The next whole build makes the closet's icons.</summary>
    public IReadOnlyList<string> RunWithoutPhotographs(Action<string> log) => Try(() => BuildSubjects(log));

    /// <summary>
    /// Only a ContentException becomes a message; any other exception reaches the caller.
    /// </summary>
    private static IReadOnlyList<string> Try(Func<IReadOnlyList<string>> build)
    {
        try
        {
            return build();
        }
        catch (ContentException fault)
        {
            return [fault.Message];
        }
    }

    private IReadOnlyList<string> Build(Action<string> log)
    {
        var cache = new ContentCache(project);
        var first = generators.Where(generator => !generator.RunsLast).ToList();
        first.ForEach(generator => cache.Locate(generator, []));
        var missing = first.Where(generator => !cache.Has(generator)).ToLookup(static generator => (generator.StandsAlone, generator is BundledFile));
        // Generators that stand alone run beside all the following stages, which don't wait for
        // them.
        var alone = Task.Run(() => Make(missing[(true, false)].Chunk(1), cache, log));
        var faults = Make(missing[(false, false)].Chunk(1), cache, log);
        if (faults.Count == 0)
            faults = MakeThings([.. first.Where(static generator => !generator.StandsAlone)], missing[(false, true)], cache, log);
        // Waiting here even after other faults reports them all together, and no task outlives the
        // build. GetResult rethrows a task's own exception without an AggregateException, so Try
        // can still catch it.
        faults.AddRange(alone.GetAwaiter().GetResult());
        if (faults.Count > 0)
            return faults;

        var files = generators.SelectMany(cache.FilesOf).ToList();
        var index = new ContentIndex(files);
        if (index.Faults.Count > 0)
            return index.Faults;
        log($"{files.Count} files, bundle list {Assemble(files, index, isComplete: true)}");
        // Comes after assembling, which reads the cached files, and is skipped when an earlier
        // fault ends the build.
        cache.RemoveUnused();
        return
        [
            .. RequestedAssets.Missing(project, index),
            .. ItemAssets.Missing(project, index),
            .. ThingTable.AllOf(project).SelectMany(table => table.Missing(index)),
        ];
    }

    private List<string> BuildSubjects(Action<string> log)
    {
        var cache = new ContentCache(project);
        var subjects = generators.Where(static generator => !generator.RunsLast).ToList();
        subjects.ForEach(generator => cache.Locate(generator, []));
        var faults = Make(subjects.Where(generator => !cache.Has(generator)).Chunk(1), cache, log);
        // An incomplete assembly leaves the master data and the published bundle list as they
        // were.
        if (faults.Count == 0)
            AssembleSoFar(cache);
        return faults;
    }

    /// <summary>Makes the bundled files, and photographs avatars at the same time, since no picture of an avatar shows any of those files.</summary>
    private List<string> MakeThings(List<Generator> subjects, IEnumerable<Generator> missing, ContentCache cache, Action<string> log)
    {
        // The photographers that make bundled files wait for both other jobs; the rest need only
        // the avatars.
        var photographers = generators.Where(static generator => generator.RunsLast).ToLookup(static generator => generator is BundledFile);
        var avatars = subjects.Where(static generator => generator is not BundledFile).ToList();
        var portraits = Task.Run(() => TakePhotographs(photographers[false], avatars, cache, log));
        var faults = Make(missing.Chunk(1), cache, log);
        faults.AddRange(portraits.GetAwaiter().GetResult());
        return faults.Count > 0 ? faults : TakePhotographs(photographers[true], subjects, cache, log);
    }

    private List<string> TakePhotographs(IEnumerable<Generator> photographers, List<Generator> subjects, ContentCache cache, Action<string> log)
    {
        var missing = new List<Generator>();
        foreach (var photographer in photographers)
        {
            // Located only now, together with the subjects it depends on, and before the cache is
            // asked for its result.
            cache.Locate(photographer, subjects.Where(photographer.DependsOn));
            if (!cache.Has(photographer))
                missing.Add(photographer);
        }
        if (missing.Count == 0)
            return [];
        AssembleSoFar(cache);
        // One batch for each type: five photographers of one type and two of another make two
        // batches, each worked through in order by one thread.
        return Make(missing.GroupBy(static photographer => photographer.GetType()).Select(static group => group.ToArray()), cache, log);
    }

    /// <summary>Lets photographers use what is made already, as the program does.</summary>
    private void AssembleSoFar(ContentCache cache)
    {
        List<MadeFile> soFar = [.. generators.Where(cache.Has).SelectMany(cache.FilesOf)];
        Assemble(soFar, new ContentIndex(soFar), isComplete: false);
    }

    /// <summary>Runs the batches in parallel, and keeps the results without faults in the cache.</summary>
    private List<string> Make(IEnumerable<Generator[]> batches, ContentCache cache, Action<string> log)
    {
        var faults = new ConcurrentDictionary<Generator, string>();
        var work = batches.ToList();
        if (work.Count == 0)
            return [];
        using var modelCheck = new ModelCheck();
        // Each generator writes to a draft folder of its own, so a failed one leaves nothing half
        // made in the cache.
        var drafts = work.SelectMany(batch => batch).ToDictionary(generator => generator, _ => cache.NewDraft());
        try
        {
            // Load balancing hands out batches as workers become free, so a slow one doesn't hold
            // up a fixed share of the others.
            Parallel.ForEach(Partitioner.Create(work, loadBalance: true), new() { MaxDegreeOfParallelism = 4 }, MakeBatch);
            // TryAdd keeps the generator's own fault when the model check finds another in the
            // same draft.
            foreach (var (folder, fault) in modelCheck.Faults(drafts.Values))
                faults.TryAdd(drafts.First(draft => draft.Value == folder).Key, fault);
            // Results without faults are stored even if others failed, so the next build needn't
            // repeat them.
            foreach (var (generator, draft) in drafts.Where(draft => !faults.ContainsKey(draft.Key)))
                cache.Store(generator, draft);
        }
        finally
        {
            foreach (var draft in drafts.Values.Where(Directory.Exists))
                Directory.Delete(draft, recursive: true);
        }
        // Faults follow the order of the generators, not of completion. Distinct merges equal
        // messages, such as one about a content file that several generators read.
        return [.. generators.Where(faults.ContainsKey).Select(generator => WithSource(generator, faults[generator])).Distinct()];

        void MakeBatch(Generator[] batch)
        {
            // The try is inside the loop, so a fault in one generator doesn't keep the rest of its
            // batch from running.
            foreach (var generator in batch)
                try
                {
                    var watch = Stopwatch.StartNew();
                    generator.Make(project, new ContentOutput(drafts[generator]));
                    if (watch.Elapsed.TotalSeconds >= .1)
                        log($"{generator.Name}: {watch.Elapsed.TotalSeconds:0.0} s");
                }
                catch (Exception error) when (Innermost(error) is ContentException fault)
                {
                    faults[generator] = fault.Message;
                }
            // Called once for the whole batch, on its first generator, even when some of them had
            // faults.
            batch[0].Finish();
        }
    }

    /// <summary>
    /// A message that begins with a content path already names its source; others get the
    /// generator's name in front.
    /// </summary>
    private static string WithSource(Generator generator, string fault) => fault.StartsWith("content/") ? fault : $"{generator.Name}: {fault}";

    /// <summary>
    /// Fills the folders that the program, its servers and its tests read. Returns the version of the bundles. Until it is whole,
    /// nothing is deleted that a running program may still request.
    /// </summary>
    private string Assemble(IReadOnlyList<MadeFile> files, ContentIndex index, bool isComplete)
    {
        Mirror.Update(
            Path.Combine(project.Output, ContentOutput.BuiltInFolder),
            files.Where(file => In(file, ContentOutput.BuiltInFolder)),
            isComplete
        );
        if (isComplete)
            Mirror.Update(
                Path.Combine(project.Output, ContentOutput.MasterFolder),
                files.Where(file => In(file, ContentOutput.MasterFolder)),
                isComplete
            );
        return new BundlePacker(Path.Combine(project.Output, ContentOutput.BundleFolder), project.Output).Pack(files, index, isComplete);
    }

    /// <summary>
    /// Parallel work inside a generator wraps its exceptions, possibly several times; this follows
    /// the first one down.
    /// </summary>
    private static Exception Innermost(Exception error) => error is AggregateException several ? Innermost(several.InnerExceptions[0]) : error;

    /// <summary>
    /// The slash keeps a folder from matching a longer name that begins the same: "a" takes "a/x"
    /// but not "ab/x".
    /// </summary>
    private static bool In(MadeFile file, string folder) => file.Bundle == null && file.Path.StartsWith(folder + "/");
}
