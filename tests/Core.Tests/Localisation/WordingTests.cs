/*
 * Checks the wording of the built-in translations by reading their JSON files directly, without
 * starting the program. A text in such a table is either a plain string or an object with one
 * entry for each plural form. One test looks for words that a language should not use, the other
 * for missing plural forms. ReadTable and FormsOf hide the file layout and the two kinds of text
 * from them.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Tesmira.Core;

public class WordingTests
{
    /// <summary>In each language there is one word for one thing: first ours, then others that a translator might use for it.</summary>
    [Theory]
    [InlineData("en", "stream", @"\b(this|last|your) live\b|\blives\b")]
    [InlineData("en", "live", "on air")]
    [InlineData("en", "sticker", @"\bstamps?\b")]
    [InlineData("en", "swap (colors)", @"\btrade")]
    [InlineData("en", "video", @"\bmovie")]
    [InlineData("ja", "配信", "ライブ")]
    [InlineData("ja", "コーデ", "ルック")]
    [InlineData("ja", "もようがえ", "模様替え|部屋をかざ")]
    [InlineData("ja", "スタジオ", "ブース|ふつうの配信|通常配信.")]
    [InlineData("de", "Stream", "Livestream")]
    [InlineData("de", "Zimmer", @"\bR(aum|äume)\b")]
    [InlineData("de", "Gacha", @"\bLose\b")]
    [InlineData("fr", "tu", @"\b(vous|votre)\b")]
    [InlineData("fr", "live", @"\b[Dd]irects?\b")]
    [InlineData("fr", "chambre (a pièce is a coin)", @"\b(la|ta|une|cette) pièce\b")]
    [InlineData("fr", "appli", "[Aa]pplication")]
    [InlineData("es", "gacha", "[Ss]orteo")]
    [InlineData("es", "quitar (guardar is to save)", "[Gg]uardar? (todo|algo)")]
    [InlineData("es", "colab", "colabora(ción|r)")]
    [InlineData("es", "app", "aplicación")]
    [InlineData("pt-BR", "gacha, girar", "[Ss]orte(io|ar)")]
    [InlineData("pt-BR", "retirar (guardar is to save)", "[Gg]uard(ar|e) (tudo|todos|algo)")]
    [InlineData("pt-BR", "Ajustes", "configura")]
    [InlineData("id", "siaran", @"\blive\b")]
    [InlineData("id", "Pengaturan", @"\bSetelan \w")]
    [InlineData("id", "keluarkan (simpan is to save)", "[Ss]impan (semua|sesuatu)")]
    [InlineData("id", "perabot", "[Ff]urnitur")]
    [InlineData("ms", "siaran", @"\blive\b")]
    [InlineData("ms", "keluarkan (simpan is to save)", "[Ss]impan (semua|sesuatu)")]
    [InlineData("ms", "pose", "gaya untuk profil")]
    [InlineData("ru", "вы", @"\b([Тт]ы|[Тт]во[йюяеёи]\w*|[Тт]об(ой|е)|[Зз]акрой|[Нн]ажми|[Вв]ыйди|[Сс]обери|[Вв]стань)\b")]
    [InlineData("ru", "гача", "розыгрыш|[Пп]ризы")]
    [InlineData("zh-Hant", "虛擬人偶", "虛擬角色|虛擬形象|化身|分身")]
    [InlineData("zh-Hant", "布置", "佈置")]
    [InlineData("th", "อวาตาร์", "อวตาร")]
    [InlineData("th", "คอมเมนต์", "ความคิดเห็น")]
    [InlineData("th", "สติกเกอร์", "สแตมป์")]
    [InlineData("ko", "방송", "라이브")]
    [InlineData("ko", "합방", "콜라보")]
    [InlineData("ko", "해요", "니다")]
    public void Each_language_uses_one_word_for_each_thing(string language, string ours, string others)
    {
        // The patterns respect case, which is why some spell out both, as in "[Dd]irects?". A word
        // may also be forbidden only in some places: "通常配信." needs a further character, so the
        // bare term at the end of a text passes. Each hit is listed with its key, while our own
        // word serves the message only and is not searched for.
        var found = from text in ReadTable(language) from form in FormsOf(text.Value!) where Regex.IsMatch(form, others) select $"{text.Key}: {form}";
        Assert.True(!found.Any(), $"Here one says \"{ours}\":\n{string.Join('\n', found)}");
    }

    /// <summary>
    /// The forms are compared as a sequence, so their order in the file counts as well as their
    /// names. A new language with plurals needs a line here with its own forms.
    /// </summary>
    [Theory]
    [InlineData("en", "one", "other")]
    [InlineData("de", "one", "other")]
    [InlineData("es", "one", "other")]
    [InlineData("fr", "one", "other")]
    [InlineData("pt-BR", "one", "other")]
    [InlineData("ru", "one", "few", "many", "other")]
    public void A_plural_has_all_forms_of_its_language(string language, params string[] forms)
    {
        var table = ReadTable(language);
        Assert.All(table.Select(text => text.Value).OfType<JsonObject>(), text => Assert.Equal(forms, text.Select(form => form.Key)));
        // What is counted in English needs its forms here, too, unless the words hold for any number, as in "Noch 1 Mal".
        var counted = ReadTable("en").Where(text => text.Value is JsonObject).Select(text => text.Key);
        // Looks at keys that are an object in English but a plain string here. Such a string must
        // have "%s" directly before one of the words that stay the same for any number. A key that
        // this table lacks gives null and is passed over.
        Assert.All(counted.Where(key => table[key] is JsonValue), key => Assert.Matches("%s( Mal|-mal| fois)", (string)table[key]!));
    }

    /// <summary>
    /// The language is the name of a folder, so its spelling must match, as in "pt-BR" or
    /// "zh-Hant". A missing file or a root that is no object throws and fails the test.
    /// </summary>
    private static JsonObject ReadTable(string language) =>
        JsonNode
            .Parse(
                File.ReadAllText(Path.Combine(AppSetup.ContentFolder, "built-in", Localizer.DefaultLocalizeResourceRootPath, language, "string.json"))
            )!
            .AsObject();

    /// <summary>
    /// Lets a search treat both kinds of text alike: a plain string counts as a single form.
    /// </summary>
    private static IEnumerable<string> FormsOf(JsonNode text) =>
        text is JsonObject forms ? forms.Select(form => (string)form.Value!) : [(string)text!];
}
