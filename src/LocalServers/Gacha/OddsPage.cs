using System.Globalization;
using System.Net;

namespace Tesmira.LocalServers;

/// <summary>The web page that tells the chance of every prize, in a column for each kind of draw.</summary>
internal static class OddsPage
{
    public static IResult Of<T>(
        string title,
        IReadOnlyList<T> prizes,
        Func<T, int> rarityOf,
        Func<T, string> nameOf,
        params IReadOnlyList<(string Heading, Odds Odds)> draws
    )
    {
        var chances = draws.Select(draw => draw.Odds.Chances(prizes, rarityOf)).ToList();
        var rows = prizes
            .Index()
            .GroupBy(prize => rarityOf(prize.Item))
            .OrderByDescending(rarity => rarity.Key)
            .SelectMany(rarity =>
                rarity
                    .Select(prize => Row("td", nameOf(prize.Item), [prize.Index]))
                    .Prepend(Row("th", new string('★', rarity.Key), [.. rarity.Select(prize => prize.Index)]))
            );
        return Results.Content(
            $$"""
            <!doctype html>
            <meta charset="utf-8">
            <title>Odds</title>
            <style>td, th { padding: .3em .8em; text-align: right } tr > :first-child { text-align: left } th { background: #EEF2F8 }</style>
            <body style="font: 17px sans-serif; color: #14264A; max-width: 44em; margin: 3em auto">
            <h1>{{WebUtility.HtmlEncode(title)}}</h1>
            <p>Each draw is made by itself, so the same item can come more than once.</p>
            <table>
            <tr><td>{{string.Concat(draws.Select(draw => "<td>" + WebUtility.HtmlEncode(draw.Heading)))}}
            {{string.Join('\n', rows)}}
            </table>
            """,
            "text/html"
        );

        string Row(string cell, string name, int[] places) =>
            $"<tr><{cell}>{WebUtility.HtmlEncode(name)}"
            + string.Concat(
                chances.Select(column => string.Create(CultureInfo.InvariantCulture, $"<{cell}>{places.Sum(place => column[place]) * 100:0.###}%"))
            );
    }
}
