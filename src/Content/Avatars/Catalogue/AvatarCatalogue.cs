/*
 * Turns the item, colour, mouth and look tables into the files that list avatar items. Make reads
 * the items once and hands the same list to each step: the master with its sets and parts, the
 * closet's colours, the adjustable items, the mouth parameters for each body, and the looks. The
 * steps share no other state, but their files refer to the same items by ids, code names and part
 * names, which all come from AvatarItem. An item with a single id is listed once, the others once
 * per body.
 */
using System.Text.Json.Nodes;
using System.Xml.Linq;
using Tesmira.Avatars;

namespace Tesmira.Content;

/// <summary>
/// What the program and the servers need to know of all items, apart from their models: the master, the closet's colours, mouth sets, and the
/// first looks. All from the same tables as the models.
/// </summary>
internal sealed class AvatarCatalogue : Generator
{
    private const string MouthTable = "content/avatars/mouths.csv";
    /// <summary>
    /// Each mouth set names this item's part as its mesh.
    /// </summary>
    private const string MouthModel = "FM0001";
    private const string FirstDay = "2020-01-01T00:00:00Z";

    /// <summary>Items that may not leave the app: they block an export, and a form can refuse them.</summary>
    private static readonly string[] RestrictedCodes = ["AH0003"];

    /// <summary>
    /// These categories get the ten default colours in the closet, whatever the colour table holds
    /// for them.
    /// </summary>
    private static readonly string[] FreelyColored = ["Hair", "Eyes", "Eyebrows"];

    /// <summary>
    /// Names the tables that Make reads, directly or through the classes it calls, so the two have
    /// to change together.
    /// </summary>
    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv", ItemColors.Table, MouthTable, FirstLooks.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        // ReadAll throws on a doubled id or code, so nothing is written from such a table.
        var items = AvatarItem.ReadAll(project);
        output.WriteMaster("avatar-master", Master(items).ToJsonString());
        WriteClosetColors(items, new ItemColors(project), output);
        WriteAdjustableItems(items, output);
        WriteMouthSets(project, items, output);
        var looks = new FirstLooks(project, items);
        output.WriteMaster("first-looks", looks.Json(null));
        // The default of a body is its first row in the looks table.
        foreach (var body in (string[])["F001", "M001"])
            output.WriteBuiltIn($"Tesmira/Avatar/UserAvatar{body}Default.json", looks.Json(body));
    }

    private static JsonObject Master(IReadOnlyList<AvatarItem> items)
    {
        // An item with a single id has null as its one body and gives one entry; with two ids it
        // gives two, each with its own id and code name.
        var all = items.SelectMany(item => item.Bodies.Select(body => (item, body))).ToList();
        return new JsonObject
        {
            ["partsSets"] = new JsonArray([
                .. all.Select(entry => new JsonObject
                {
                    ["id"] = entry.item.Id(entry.body),
                    ["codeName"] = entry.item.CodeName(entry.body),
                    ["externalUse"] = !RestrictedCodes.Contains(entry.item.Code),
                    ["type"] = entry.item.Type,
                    ["category"] = entry.item.Category,
                    ["thumbnail"] = entry.item.Thumbnail,
                    ["startDate"] = FirstDay,
                }),
            ]),
            ["parts"] = new JsonArray([
                .. from entry in all
                from part in entry.item.Parts(entry.body)
                select new JsonObject
                {
                    // Unless the table gives a part id, it is the set's id times ten plus the
                    // slot's index: the third slot of set 120 gets 1202.
                    ["id"] = part.Id,
                    ["name"] = part.Name,
                    ["slot"] = part.Slot,
                    ["partsSetId"] = entry.item.Id(entry.body),
                },
            ]),
        };
    }

    private static void WriteClosetColors(IReadOnlyList<AvatarItem> items, ItemColors colors, ContentOutput output)
    {
        var list = new XElement("PartsSetColors");
        foreach (var item in items)
        {
            // An item without rows in the colour table has no swatches and is left out below, as
            // is a blank one.
            var shown = FreelyColored.Contains(item.Category) ? ColorUtil.Default10Colors : [.. colors.SwatchesFor(item.Code)];
            if (shown.Count > 0 && !item.IsBlank)
                list.Add(
                    item.Bodies.Select(body => new XElement(
                        "Item",
                        new XAttribute("code_name", item.CodeName(body)),
                        new XAttribute("colors", string.Join(' ', shown))
                    ))
                );
        }
        output.WriteBundled(
            "master",
            AssetPaths.Root + "Parameters/ClosetItem/ClosetItemParamMaster.asset.xml",
            Xml.Text(new("ClosetItemParamMaster", list))
        );
    }

    /// <summary>The user can move, turn and resize whatever is worn on a locator.</summary>
    private static void WriteAdjustableItems(IReadOnlyList<AvatarItem> items, ContentOutput output)
    {
        // One locator slot is enough, and a pair such as ACC_LeftEar and ACC_RightEar still makes
        // one entry per body, since the entry names the whole set.
        var entries =
            from item in items
            where !item.IsBlank && item.Slots.Any(slot => slot.StartsWith("ACC_"))
            from body in item.Bodies
            select new XElement("Item", new XAttribute("partsSetCodeName", item.CodeName(body)));
        output.WriteBundled(
            "master",
            AssetPaths.Root + "Parameters/AdjustTransform/AdjustTransformMaster.asset.xml",
            Xml.Text(new("AdjustTransformMaster", new XElement("ClosetAdjusterItemList", entries)))
        );
    }

    /// <summary>All mouth sets share one model; a set holds the weights of its blend shapes, and how far tracking may move the mouth.</summary>
    private static void WriteMouthSets(ProjectFolder project, IReadOnlyList<AvatarItem> items, ContentOutput output)
    {
        foreach (var row in CsvRows.Read(Path.Combine(project.Root, MouthTable)))
        foreach (var body in (string[])["F001", "M001"])
        {
            // The smile column limits both sides alike. Weights stay text here: the form a:30
            // becomes an Item with blendShapeName a and value 30.
            var parameter = new XElement(
                "FaceMouthParameter",
                new XAttribute("faceMouthMeshName", PartOf(MouthModel)),
                new XAttribute("lipStickParamName", ""),
                new XAttribute("jawOpenLimit", row["jaw"]),
                new XAttribute("mouthSmileLeftLimit", row["smile"]),
                new XAttribute("mouthSmileRightLimit", row["smile"]),
                new XAttribute("mouthFunnelLimit", row["funnel"]),
                new XElement(
                    "Settings",
                    row["forms"]
                        .Split(' ', StringSplitOptions.RemoveEmptyEntries)
                        .Select(form => form.Split(':'))
                        .Select(form => new XElement("Item", new XAttribute("blendShapeName", form[0]), new XAttribute("value", form[1])))
                )
            );
            // Fetched at the start, because without it nobody has an avatar.
            output.WriteBundled("master", AssetPaths.Parameter(body, "FaceMouth", PartOf(row["code"])) + ".xml", Xml.Text(parameter));

            // Single demands that the item has exactly one part for the body; an unknown code
            // becomes an error that names the table.
            string PartOf(string code) =>
                items.FirstOrDefault(item => item.Code == code)?.Parts(body).Single().Name
                ?? throw new ContentException($"{MouthTable}: there is no item {code}.");
        }
    }
}
