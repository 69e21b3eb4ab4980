/*
 * Builds a complete HTML table from the same Odds values that draws use, so the page cannot drift
 * from them. Of computes a column of chances for each kind of draw, then groups the prizes by
 * rarity, highest first, and has Row write a line for each group and each prize.
 */
using System.Globalization;
using System.Net;

namespace Tesmira.LocalServers;

/// <summary>The web page that shows the chance of every prize, in a column for each kind of draw.</summary>
internal static class OddsPage
{
    /// <param name="language">The browser's language. Title, names and headings are in English and Japanese.</param>
    public static IResult Of<T>(
        string language,
        string title,
        IReadOnlyList<T> prizes,
        Func<T, int> rarityOf,
        Func<T, string> nameOf,
        params IReadOnlyList<(string Heading, Odds Odds)> draws
    )
    {
        // Computed once as a list, because every row reads it. Each array follows the order of the
        // prizes.
        var chances = draws.Select(draw => draw.Odds.Chances(prizes, rarityOf)).ToList();
        // Index comes before the grouping so that each prize keeps its position in the chances. A
        // group's heading gets all positions of its rarity and thus shows their sum.
        var rows = prizes
            .Index()
            .GroupBy(prize => rarityOf(prize.Item))
            .OrderByDescending(rarity => rarity.Key)
            .SelectMany(rarity =>
                rarity
                    .Select(prize => Row("td", Texts.Choose(language, nameOf(prize.Item)), [prize.Index]))
                    .Prepend(Row("th", new string('★', rarity.Key), [.. rarity.Select(prize => prize.Index)]))
            );
        return Results.Content(
            $$"""
            <!doctype html>
            <meta charset="utf-8">
            <title>{{Texts.Choose(language, "Odds|提供割合")}}</title>
            <style>td, th { padding: .3em .8em; text-align: right } tr > :first-child { text-align: left } th { background: #EEF2F8 }</style>
            <body style="font: 17px sans-serif; color: #14264A; max-width: 44em; margin: 3em auto">
            <h1>{{WebUtility.HtmlEncode(Texts.Choose(language, title))}}</h1>
            <p>{{Texts.Choose(
                language,
                "Every draw has these odds, so you can get the same item more than once.|毎回この確率で抽選するため、同じアイテムが複数回出ることがあります。"
            )}}</p>
            <table>
            <tr><td>{{string.Concat(draws.Select(draw => "<td>" + WebUtility.HtmlEncode(Texts.Choose(language, draw.Heading))))}}
            {{string.Join('\n', rows)}}
            </table>
            """,
            "text/html"
        );

        // Adds up the chances at the given positions. Three prizes of 4 stars with a weight of 4
        // out of 100 show 1.333% each under a heading of 4%, so rounded lines may not add up
        // exactly. The invariant culture keeps the decimal point whatever the server's settings.
        string Row(string cell, string name, int[] indices) =>
            $"<tr><{cell}>{WebUtility.HtmlEncode(name)}"
            + string.Concat(
                chances.Select(column => string.Create(CultureInfo.InvariantCulture, $"<{cell}>{indices.Sum(index => column[index]) * 100:0.###}%"))
            );
    }
}
