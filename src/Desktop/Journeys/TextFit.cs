using System.Text.Json.Nodes;

namespace Tesmira.Desktop;

/// <summary>
/// Checks whether the visible texts would also fit into their current space in every other language. Texts with values in them are left out, and so
/// are elements that grow with their text.
/// </summary>
internal static class TextFit
{
    // Allows for rounding, in canvas units.
    private const float Slack = 1;

    private static readonly AppLocal<Dictionary<string, Dictionary<string, string>>> Tables = new(() =>
        Localizer.AvailableLanguageList.ToDictionary(static language => language, ReadTable)
    );

    /// <summary>Retries, since a window that has just opened isn't laid out yet.</summary>
    [Step("texts-fit")]
    public static Task Check(Journey journey) =>
        journey.UntilAsync(() => FindFaults() is { Length: > 0 } found ? throw new InvalidOperationException(found) : true);

    private static string FindFaults()
    {
        var current = Tables.Value[Localizer.GetLanguageString()];
        var keys = current.ToLookup(static text => text.Value, static text => text.Key);
        var faults =
            from graphic in App.Scene.GetAll<TextGraphic>()
            where graphic.Owner.Rect.Area.Size is { X: > Slack, Y: > Slack } && keys.Contains(graphic.Text)
            from language in Localizer.AvailableLanguageList
            // Several keys may share a text in this language, but not in others. Nobody can see which key is meant, so one that fits is enough.
            let texts = keys[graphic.Text].Select(key => Tables.Value[language][key]).ToList()
            where texts.TrueForAll(text => !Fits(graphic, text))
            select $"{graphic.Owner.Parent?.Name}/{graphic.Name} has no room for \"{texts[0]}\" ({language})";
        return string.Join("; ", faults.Distinct());
    }

    private static bool Fits(TextGraphic graphic, string text)
    {
        var room = graphic.Owner.Rect.Area.Size;
        var shown = graphic.Layout.Size;
        // An element whose size follows its text doesn't limit the text.
        if (graphic.Layout.Lines.Length == 1 && Math.Abs(shown.X - room.X) < Slack)
            room.X = float.PositiveInfinity;
        if (Math.Abs(shown.Y - room.Y) < Slack)
            room.Y = float.PositiveInfinity;
        var layout = graphic.LayoutOf(text, room.X, room.Y);
        return layout.Fitting == text.Length
            && layout.Size.X <= room.X + Slack
            && layout.Size.Y <= room.Y + Slack
            && !BreaksWord(graphic, text, room);
    }

    /// <summary>Whether a word is so long that it goes on in the next line.</summary>
    private static bool BreaksWord(TextGraphic graphic, string text, Vector2 room) =>
        graphic.Wrap && text.Split(' ', '\n', '-').Any(word => word.All(UsesSpaces) && graphic.LayoutOf(word, room.X, room.Y).Lines.Length > 1);

    /// <summary>Letters of languages that put spaces between their words.</summary>
    private static bool UsesSpaces(char letter) => letter < '\u0E00';

    private static Dictionary<string, string> ReadTable(string language)
    {
        var file = App.Assets.Load<TextAsset>($"{Localizer.DefaultLocalizeResourceRootPath}{language}/string")!;
        return JsonNode
            .Parse(file.Text)!
            .AsObject()
            .Where(static text => text.Value is JsonValue)
            .ToDictionary(static text => text.Key, static text => LokaliseUtil.Convert((string)text.Value!, isPlural: false))
            .Where(static text => !text.Value.Contains('{'))
            .ToDictionary();
    }
}
