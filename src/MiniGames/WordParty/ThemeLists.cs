namespace Tesmira.MiniGames.RazivodiZuraDuvuva;

/// <summary>A theme is a keyword and a genre, drawn separately: "Sleepy" and "dinosaur's name".</summary>
public sealed class ThemeLists(IReadOnlyList<string> keywords, IReadOnlyList<string> genres)
{
    public Theme Lottery() => new(App.Random.Range(0, keywords.Count), App.Random.Range(0, genres.Count));

    public string GetLineBreakString(Theme theme) => $"{Keyword(theme).TrimEnd()}\n{Genre(theme)}";

    public string GetOneLineFullString(Theme theme) => Keyword(theme) + Genre(theme);

    /// <summary>The theme as one hashtag, which has neither brackets nor spaces, and which a hyphen would end.</summary>
    public string GetStringToShare(Theme theme) =>
        GetOneLineFullString(theme).Replace("｢", "").Replace("「", "").Replace('｣', '_').Replace('」', '_').Replace(' ', '_').Replace('-', '_');

    private string Keyword(Theme theme) => keywords.ElementAtOrDefault(theme.KeywordId).InOwnLanguage();

    private string Genre(Theme theme) => genres.ElementAtOrDefault(theme.GenreId).InOwnLanguage();
}
