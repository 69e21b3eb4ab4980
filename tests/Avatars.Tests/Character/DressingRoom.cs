/*
 * Starts a test app on the real content folder and puts looks on characters. The constructor
 * points the static bundle source at that folder and loads the bundle list, which has to happen
 * before anything is dressed. Look then builds a list of parts from the avatar master, and Dress
 * hands it to the factory and runs the app until the character is there.
 */
using Engine;
using Google.Protobuf;

namespace Tesmira.Avatars;

/// <summary>An app with the real content, where looks are put on.</summary>
public sealed class DressingRoom : IDisposable
{
    /// <summary>
    /// Parsed on first use and then shared by all rooms, as the master is only read.
    /// </summary>
    private static readonly Lazy<Api.AvatarMasterResponse> Master = new(() =>
        JsonParser.Default.Parse<Api.AvatarMasterResponse>(File.ReadAllText(Path.Combine(AppSetup.ContentFolder, "master", "avatar-master.json")))
    );

    public DressingRoom()
    {
        App = TestApp.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly));
        var lists = Path.Combine(AppSetup.ContentFolder, "bundles", "main_assets", "Android");
        // Engine.App is written out because App alone means the property of this class.
        Engine.App.Bundles.Source = new BundleSource(
            "main_assets",
            new Uri(Path.Combine(AppSetup.ContentFolder, "bundles")),
            Path.GetFileName(Directory.GetDirectories(lists)[0])
        );
        App.Finish(Engine.App.Bundles.UpdateListAsync());
    }

    public TestApp App { get; }
    public CharacterViewFactory Factory { get; } = new(new DebugPerformanceConfig());

    /// <summary>The parts of "Ha0003:6 To0004 …", each item with the number of its colour, and those that every body has.</summary>
    public static List<Part> Look(string body, string items, float tall = 0.7f, float bust = 0.5f, string skin = "0002")
    {
        // Parts are keyed by slot, so an item replaces the default in each slot it fills, and a
        // later item wins over an earlier one.
        var parts = Slot.DefaultPartsIdDictionary(OriginalUtil.Parse(body, Original.F001))
            .Select(part => PartOf(Master.Value.Parts.First(other => (int)other.Id == part.Value), "0001"))
            .ToDictionary(part => part.Slot);
        foreach (var item in items.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(item => item.Split(':')))
        {
            // For body F001, "Ha0004:5" finds the set whose code name starts with "Ha0004_F001"
            // and gives its parts the texture "0005"; without a colon it is "0001". An unknown
            // item throws.
            var set = Master.Value.PartsSets.First(set => set.CodeName.StartsWith($"{item[0]}_{body}", StringComparison.Ordinal));
            foreach (var part in Master.Value.Parts.Where(part => part.PartsSetId == set.Id))
                parts[part.Slot] = PartOf(part, (item.Length > 1 ? item[1] : "1").PadLeft(4, '0'));
        }
        return [.. Part.FillSkinColorAndBodyShape(parts.Values, new SelectColor("", skin, "", "", ""), bust, tall)];
    }

    /// <summary>
    /// Gives null when a part cannot be loaded, since lacking items are not allowed here.
    /// </summary>
    public CharacterViewLoadContext? Dress(IReadOnlyList<Part> look) => App.Finish(Factory.CreateCharacterViewAsync(look, null, default));

    /// <summary>From now on nothing more can be downloaded; what is on the device stays.</summary>
    public void GoOffline() => Engine.App.Bundles.Source = Engine.App.Bundles.Source! with { Address = new Uri("http://localhost:1/") };

    public void Dispose() => App.Dispose();

    private static Part PartOf(Api.Part part, string color) =>
        new()
        {
            Id = (int)part.Id,
            Name = part.Name,
            Slot = part.Slot,
            PartsSetId = (int)part.PartsSetId,
            Texture = color,
        };
}
