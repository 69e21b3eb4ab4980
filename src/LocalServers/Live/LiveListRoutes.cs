/*
 * Builds the list of lives for a signed-in user and a small web page for anybody with a link.
 * ListFor reads the visible lives once, sorts them into tabs by topic, and sends the tabs twice:
 * as categories, and as contents that refer to them by id. Page needs no user and reads one live
 * by its id.
 */
using System.Net;
using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>Where lives are found: the list with a tab for each topic, and the page behind a shared link.</summary>
internal sealed class LiveListRoutes(Lives lives, Follows follows, LiveResponses responses, Texts texts) : IFeature
{
    public void Map(Routes routes)
    {
        routes.Gateway.MapPost("v1/live/list", (HttpContext context) => ListFor(Gateway.CurrentUser(context)));
        routes.Open.MapGet("viewer/{id:int}", Page).AllowAnonymous();
    }

    /// <summary>Topics without a live have no tab.</summary>
    private IResult ListFor(User currentUser)
    {
        // Read once into a list, so that all tabs show the same moment. FindAll keeps its order:
        // favourites first, then the newest.
        var onAir = lives.Listed(currentUser.Id, follows.FollowedBy(currentUser.Id)).ToList();
        // Prepending the label for all lives makes each index equal its topic id. A live with
        // topic 3 is in tabs 0 and 3, one with topic 0 only in tab 0. Tab 0 stays even when nobody
        // is on air, so there is always a default.
        var tabs = LiveRoutes
            .Topics.Prepend("live_list_all")
            .Select(
                (label, topic) =>
                    (Id: $"{topic}", Name: texts.For(currentUser, label), Lives: onAir.FindAll(live => topic == 0 || live.Rules.TopicId == topic))
            )
            .Where(tab => tab.Id == "0" || tab.Lives.Count > 0)
            .ToList();
        var list = new
        {
            Categories = tabs.Select(tab => new
            {
                tab.Id,
                tab.Name,
                ShowActiveMark = false,
                Default = tab.Id == "0",
            }),
            Contents = tabs.Select(tab => new
            {
                CategoryId = tab.Id,
                Segments = new[] { new { Type = "liveUser", Medias = tab.Lives.Select(live => responses.ToJson(live, currentUser)) } },
                Pagination = new
                {
                    Current = 1,
                    Next = 0,
                    CurrentItems = tab.Lives.Count,
                },
            }),
        };
        return Gateway.Answer(JsonSerializer.SerializeToNode(list, JsonSerializerOptions.Web)!.AsObject());
    }

    /// <summary>
    /// An unknown id, a test and a live that never began all give 404; one that has ended keeps its
    /// page. Titles and names come from users, so they are encoded before they go into the HTML.
    /// </summary>
    private IResult Page(int id) =>
        lives.Find(id) is { BeginTime: not null, Rules.IsTest: false } live
            ? Results.Content(
                $"""
                <!doctype html><meta charset="utf-8"><title>{WebUtility.HtmlEncode(live.Title)}</title>
                <body style="font: 18px sans-serif; color: #14264A; max-width: 30em; margin: 4em auto">
                <h1>{WebUtility.HtmlEncode(live.Title)}</h1>
                <p>{WebUtility.HtmlEncode(live.OwnerName)} {(
                    live.IsOnAir ? "is on air. Start Tesmira and choose this live on the front page." : "has ended this live."
                )}</p>
                """,
                "text/html"
            )
            : Results.NotFound();
}
