using Tesmira.Avatars;

namespace Tesmira.Content;

/// <summary>Turns "Ha0003:6 To0004 …", each item with the number of its colour, into the parts of a look.</summary>
internal sealed class Outfit(ProjectFolder project)
{
    private const float Bust = .5f;

    private readonly IReadOnlyList<AvatarItem> _items = AvatarItem.ReadAll(project);

    /// <summary>The parts of the items, and the default ones where nothing is chosen.</summary>
    public IReadOnlyList<Part> PartsOf(string body, string skin, string worn, float tall = BodySizeChanger.DefaultTall)
    {
        var parts = new Dictionary<string, Part>();
        foreach (var basic in _items.Where(item => item.Ids.Count > 1 && item.GivenPartIds != ""))
            Put(basic, WornItem.Read(basic.Code), onlyGiven: true);
        foreach (var choice in worn.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(WornItem.Read))
            Put(_items.First(item => item.Code == choice.Code), choice, onlyGiven: false);
        return Part.FillSkinColorAndBodyShape(parts.Values, new SelectColor("", skin, "", "", ""), Bust, tall);

        void Put(AvatarItem item, WornItem choice, bool onlyGiven)
        {
            foreach (var (id, name, slot) in item.Parts(body))
                // Where the table gives no id for a part, it is about ten times the item's, and so much higher.
                if (!onlyGiven || id < 5000)
                    parts[slot] = new Part
                    {
                        Id = id,
                        Name = name,
                        Slot = slot,
                        PartsSetId = item.Id(body),
                    }.Colored(choice.Color);
        }
    }
}
