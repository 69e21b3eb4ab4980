using System.Collections.Concurrent;

namespace Tesmira.Content;

/// <summary>Makes the parts of an item for one body. The item's name is the prefix of its own bones' names.</summary>
internal delegate IEnumerable<PartDraft> Recipe(BodyPieces body, string item);

/// <summary>Makes all items whose recipes the derived class has: a bundle for each item and body.</summary>
internal abstract class AvatarParts : Generator
{
    protected abstract IReadOnlyDictionary<string, Recipe> Recipes { get; }

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv", ItemColors.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var colors = new ItemColors(project);
        var jobs = from item in AvatarItem.ReadAll(project) where Recipes.ContainsKey(item.Recipe) from body in BodyPieces.Both select (item, body);
        Parallel.ForEach(Partitioner.Create(jobs.ToList(), loadBalance: true), job => Make(job.item, job.body, colors, output));
    }

    private void Make(AvatarItem item, BodyPieces body, ItemColors colors, ContentOutput output)
    {
        var code = body.Shape.Code;
        var drafts = Recipes[item.Recipe](body, item.CodeName(code)).ToList();
        if (!drafts.Select(draft => draft.Slot).Order().SequenceEqual(item.Slots.Order()))
            throw new ContentException($"{item.Code} {item.Name} must have the slots {string.Join(", ", item.Slots)}.");
        foreach (var draft in drafts)
            new PartFiles(draft, item, colors, output, $"avatar/{code}/{item.Code}_{item.Name}".ToLowerInvariant()).Write();
    }
}
