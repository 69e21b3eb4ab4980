/*
 * Serves the calls that read, distribute and reset an angler's strengths and choose the attribute.
 * Both updates end in TrySet, which stores strengths and attribute together, so an accepted update
 * leaves the attribute on a highest strength. Changes run inside anglers.Change and plain reads
 * use anglers.Read. Describe shapes the reply of both the read and the reset.
 */
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>Status points and the attribute. Points that were given stay until a reset, of which there is one a day.</summary>
internal sealed class BattleStatusRoutes(FishingCalls calls, StoredAnglers anglers, FishingTables tables) : IFeature
{
    /// <summary>
    /// The order is that of Strengths: str, dex, agi, luc. TrySet uses an attribute's index to look
    /// up its strength, so both must be reordered together. The last character also ends the text
    /// keys: "ATTRIBUTE_3" gives "attribute_name_3".
    /// </summary>
    private static readonly string[] Attributes = ["ATTRIBUTE_1", "ATTRIBUTE_2", "ATTRIBUTE_3", "ATTRIBUTE_4"];

    private static IEnumerable<object> AttributeList =>
        Attributes.Select(attribute => new
        {
            attribute,
            name_lang_key = $"attribute_name_{attribute[^1]}",
            description_lang_key = $"attribute_description_{attribute[^1]}",
            explain_lang_key = $"attribute_description_{attribute[^1]}",
        });

    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Get("user/battle/get", call => Describe(anglers.Read(call.User.Id)));
        api.Post<Distribution>(
            "user/battle/status/update",
            (call, request) => new { success = anglers.Change(call.User.Id, angler => TryDistribute(angler.Status, request)) }
        );
        api.PostIdempotent("user/battle/status/reset", call => anglers.Change(call.User.Id, Reset));
        api.Get("user/battle/attribute/get", call => new { attribute = anglers.Read(call.User.Id).Status.Attribute, attribute_list = AttributeList });
        // Passes the present strengths back in, so only the attribute can change, and only among
        // equal highest ones. With 5, 5, 2, 1 the caller may switch between ATTRIBUTE_1 and
        // ATTRIBUTE_2.
        api.Post<Choice>(
            "user/battle/attribute/update",
            (call, request) =>
                new { success = anglers.Change(call.User.Id, angler => TrySet(angler.Status, angler.Status.Strengths, request.Attribute)) }
        );
    }

    /// <summary>
    /// The request holds new totals, not additions, and no strength may fall. From 3, 1, 0, 0 with
    /// 6 points, 4, 2, 0, 0 fits, but 2, 4, 0, 0 fails because str would drop. The sum is held
    /// against status.Points, which therefore includes points already given.
    /// </summary>
    private bool TryDistribute(BattleStatus status, Distribution request)
    {
        int[] strengths = [request.Str, request.Dex, request.Agi, request.Luc];
        return strengths.Zip(status.Strengths).All(pair => pair.First >= pair.Second && pair.First <= tables.Rules.StatusMost)
            && strengths.Sum() <= status.Points
            && TrySet(status, strengths, request.Attribute);
    }

    /// <summary>Fails unless the attribute belongs to the highest strength, or to one of several equal ones.</summary>
    private static bool TrySet(BattleStatus status, int[] strengths, string? attribute)
    {
        // IndexOf gives -1 for null or an unknown name, and the pattern turns that away before the
        // index is used.
        if (Array.IndexOf(Attributes, attribute) is not (>= 0 and var index) || strengths[index] < strengths.Max())
            return false;
        status.Strengths = strengths;
        status.Attribute = Attributes[index];
        return true;
    }

    /// <summary>
    /// A second reset on the same day changes nothing, yet still answers with the full status and
    /// success false.
    /// </summary>
    private JsonNode Reset(Angler angler)
    {
        var success = !angler.Today.HasResetStatus;
        if (success)
        {
            angler.Status.Strengths = new BattleStatus().Strengths;
            angler.Status.LastReset = angler.Now.ToUnixTimeSeconds();
            angler.Today.HasResetStatus = true;
        }
        // Describes the angler after the changes, so the reply shows the new strengths. It becomes
        // a JSON node because an anonymous object cannot take the extra member.
        var reply = JsonSerializer.SerializeToNode(Describe(angler))!;
        reply["success"] = success;
        return reply;
    }

    private object Describe(Angler angler)
    {
        var status = angler.Status;
        return new
        {
            user_id = angler.Id,
            status_point = status.Points,
            str = status.Strengths[0],
            dex = status.Strengths[1],
            agi = status.Strengths[2],
            luc = status.Strengths[3],
            attribute = status.Attribute,
            battle_count = status.Battles,
            win = status.Wins,
            interrupt_lose = status.Interrupted,
            last_reset_time = status.LastReset,
            is_enable_status_reset = !angler.Today.HasResetStatus,
            attribute_list = AttributeList,
            status_description_lang_key = "status_description",
            status_max = tables.Rules.StatusMost,
        };
    }

    private sealed record Distribution(int Str, int Dex, int Agi, int Luc, string? Attribute);

    private sealed record Choice(string? Attribute);
}
