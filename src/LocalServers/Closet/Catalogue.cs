using System.Text.Json.Nodes;
using Google.Protobuf;

namespace Tesmira.LocalServers;

/// <summary>All items that exist, as the content build wrote them, and the looks that a new user begins with.</summary>
internal sealed class Catalogue
{
    private readonly Dictionary<int, Api.PartsSet> _items;

    public Catalogue(Api.AvatarMasterResponse master, IReadOnlyList<string> firstLooks)
    {
        Master = master;
        FirstLooks = firstLooks;
        _items = master.PartsSets.ToDictionary(item => (int)item.Id);
    }

    public Api.AvatarMasterResponse Master { get; }

    /// <summary>Each look as JSON text; its index in the list is its id.</summary>
    public IReadOnlyList<string> FirstLooks { get; }

    /// <summary>Reads "avatar-master.json" and "first-looks.json".</summary>
    public static Catalogue Read(string folder)
    {
        var master = JsonParser.Default.Parse<Api.AvatarMasterResponse>(File.ReadAllText(Path.Combine(folder, "avatar-master.json")));
        var looks = JsonNode.Parse(File.ReadAllText(Path.Combine(folder, "first-looks.json")))!["avatars"]!.AsArray();
        return new Catalogue(master, [.. looks.Select(look => look!.ToJsonString())]);
    }

    public bool Contains(int item) => _items.ContainsKey(item);

    /// <summary>A user who owns one of these items has it in every colour.</summary>
    public bool IsFreelyColored(int item) => _items.GetValueOrDefault(item)?.Category is "Hair" or "Eyes" or "Eyebrows";

    /// <summary>Free items belong to everybody.</summary>
    public bool IsFree(int item) => _items[item].Type.Equals("Free", StringComparison.OrdinalIgnoreCase);
}
