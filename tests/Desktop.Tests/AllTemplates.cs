using System.Reflection;
using Tesmira.Core;
using Tesmira.Worlds;

namespace Tesmira.Desktop;

/// <summary>What the program's templates hold. Their pictures fill more than a gigabyte, so they are read once for all tests, and then let go.</summary>
internal static class AllTemplates
{
    private static readonly Lazy<Content> Read = new(static () =>
    {
        var content = ReadInApp();
        // From here on this process mostly waits for journeys, so no garbage collection would start by itself.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive);
        return content;
    });

    /// <summary>What templates and code are made of: the engine and all that the program adds.</summary>
    public static Assembly[] Assemblies { get; } = [.. ProgramOptions.Read([]).ForApp().ComponentAssemblies, typeof(Component).Assembly];

    /// <summary>Unknown types and members, missing needs, and whatever else was logged while they were read.</summary>
    public static IReadOnlyList<string> Faults => Read.Value.Faults;

    /// <summary>The types of all components that stand on them.</summary>
    public static IReadOnlySet<Type> Components => Read.Value.Components;

    public static IReadOnlyList<string> HiddenForGood => Read.Value.HiddenForGood;

    /// <summary>Of two synchronised components with one tag, only the first would be the same for everybody in its world.</summary>
    public static IReadOnlyList<string> SharedSyncTags => Read.Value.SharedSyncTags;

    private static Content ReadInApp()
    {
        using var app = TestApp.Start(ProgramOptions.Read([]).ForApp().WithAllBundles() with { FirstScene = null, DataFolder = "" });
        var templates = TemplateCheck.All().ToArray();
        var components = templates
            .SelectMany(static template => template.Root.GetAllBelow<Component>(inactiveToo: true).ToArray())
            .Select(static component => component.GetType())
            .ToHashSet();
        var tags = templates.SelectMany(FindSharedSyncTags).Distinct().ToArray();
        return new Content(components, HiddenElementTests.FindHiddenForGood(templates, Assemblies), tags, app.TakeErrors());
    }

    private static IEnumerable<string> FindSharedSyncTags(ObjectTemplate template) =>
        template
            .Root.GetAllBelow<WorldSyncMonoBehaviour>(inactiveToo: true)
            .GroupBy(static component => component.MakeFullSyncTag())
            .Where(static same => same.Count() > 1)
            .Select(same => $"{template.Root.Name}: {same.Key} on {string.Join(", ", same.Select(static component => component.Owner.Name))}");

    private sealed record Content(
        IReadOnlySet<Type> Components,
        IReadOnlyList<string> HiddenForGood,
        IReadOnlyList<string> SharedSyncTags,
        IReadOnlyList<string> Faults
    );
}
