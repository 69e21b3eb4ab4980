using Engine;

namespace Tesmira.Content;

/// <summary>Dresses mannequins from the tables: what is not chosen comes from the default parts.</summary>
internal sealed class Outfit(ProjectFolder project)
{
    // The closet's own colours: base, shadow and highlight.
    private static readonly string[] Hair =
    [
        "#3D3B3E #09021A #6A6A6A",
        "#FFE490 #372819 #43423A",
        "#977469 #140C0A #A37E69",
        "#B13D3D #330002 #A4775C",
        "#FFA1C2 #481527 #A66079",
        "#7B68A4 #14103A #8E72D6",
        "#3962C0 #000333 #7A8AB0",
        "#77C4FF #243059 #757C82",
        "#59A144 #0F2B0B #747672",
        "#F4F0FF #3A3646 #66626F",
    ];
    private static readonly string[] Iris =
    [
        "#6F6468 #000000 #807B74",
        "#FFDB39 #000000 #464435",
        "#FFB479 #000000 #504C44",
        "#FF252E #000000 #FFA37E",
        "#FF64AE #000000 #FF6187",
        "#A76DFF #000000 #8C8396",
        "#5376FF #000000 #669FFF",
        "#53AEFF #000000 #65767E",
        "#7AE05C #000000 #68804A",
        "#EBE1FF #000000 #EAE4FF",
    ];

    private readonly IReadOnlyList<AvatarItem> _items = AvatarItem.ReadAll(project);
    private readonly ItemColors _colors = new(project);

    /// <summary>Makes a mannequin that wears "Ha0003:6 To0004 …", each item with the number of its colour.</summary>
    public Mannequin Dress(string body, string skin, string worn)
    {
        var mannequin = new Mannequin(body);
        var slots = new Dictionary<string, (string Part, AvatarItem Item, int Choice)>();
        foreach (var basic in _items.Where(item => item.Ids.Count > 1 && item.GivenPartIds != ""))
            Put(basic, 1, onlyGiven: true);
        foreach (var choice in worn.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(text => text.Split(':')))
            Put(_items.First(item => item.Code == choice[0]), choice.Length > 1 ? int.Parse(choice[1]) : 1, onlyGiven: false);
        foreach (var (slot, (part, item, choice)) in slots.OrderBy(slot => slot.Key.StartsWith("ACC_")))
            mannequin.Wear(slot == "FaceMouth" ? $"FM0001_{body}_Neutral_FaceMouth" : part, slot, ColorsOf(item, choice));
        mannequin.SetSkin(App.Assets.Load<Texture>(SkinRamps.PathOf(skin))!);
        foreach (var form in MouthForms.Of(project, slots["FaceMouth"].Item.Code))
            mannequin.Shape(form.Shape, form.Weight);
        return mannequin;

        void Put(AvatarItem item, int choice, bool onlyGiven)
        {
            foreach (var (id, part, slot) in item.Parts(body))
                if (!onlyGiven || id < 5000)
                    slots[slot] = (part, item, choice);
        }
    }

    private Dictionary<string, Color> ColorsOf(AvatarItem item, int choice)
    {
        var names = item.Category switch
        {
            "Hair" or "Eyebrows" => Three("Hair", Hair[choice - 1]),
            "Eyes" => Three("Iris", Iris[choice - 1]),
            _ => _colors.ValuesFor(item.Code, choice),
        };
        return names.ToDictionary(name => name.Property, name => Color.TryParse(name.Color, out var color) ? color : Color.White);
    }

    private static IEnumerable<(string Property, string Color)> Three(string kind, string colors) =>
        ((string[])["Base", "Shadow", "Highlight"]).Zip(colors.Split(' '), (tone, color) => ($"_{tone}{kind}Color", color));
}
