using System.Text.RegularExpressions;

namespace Tesmira.MiniGames.RazivodiZuraDuvuva;

/// <summary>A theme is a keyword and a genre, drawn separately: "Sleepy" and "dinosaur's name".</summary>
public sealed partial class ThemeLists(IReadOnlyList<string> keywords, IReadOnlyList<string> genres)
{
    public Theme Lottery() => new(App.Random.Range(0, keywords.Count), App.Random.Range(0, genres.Count));

    public string GetLineBreakString(Theme theme) => $"{Keyword(theme).TrimEnd()}\n{Genre(theme)}";

    public string GetOneLineFullString(Theme theme) => Keyword(theme) + Genre(theme);

    /// <summary>The theme as one hashtag, which any space or sign would end.</summary>
    public string GetStringToShare(Theme theme) => Signs().Replace(GetOneLineFullString(theme).Replace("｢", "").Replace("「", ""), "_");

    private string Keyword(Theme theme) => keywords.ElementAtOrDefault(theme.KeywordId).InOwnLanguage();

    private string Genre(Theme theme) => genres.ElementAtOrDefault(theme.GenreId).InOwnLanguage();

    [GeneratedRegex(@"\W+")]
    private static partial Regex Signs();
}
