/*
 * Turns requests about looks into calls on the shared `Looks` object, and its results into answers
 * through `Gateway`. Handlers that change something act on the asker's own id and read only the
 * details from the body. A look that isn't a JSON object ends the request with a
 * `RefusedException` before anything is handed over for storage.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>The catalogue of items, and the looks that users save.</summary>
internal sealed class ClosetRoutes(Looks looks, Catalogue catalogue)
{
    public void Map(IEndpointRouteBuilder gateway)
    {
        gateway.MapGet("v2/avatar/master", () => Gateway.Answer(catalogue.Master));
        gateway.MapCall("v1/avatar/get", GetAsync);
        gateway.MapPost("v1/avatar/list", List);
        gateway.MapCall("v1/avatar/select", SelectAsync);
        gateway.MapCall("v1/avatar/update", UpdateAsync);
        gateway.MapCall("v1/avatar/update/multi", ReplaceAsync);
        gateway.MapCall("v1/avatar/delete", DeleteAsync);
    }

    private async Task<IResult> GetAsync(HttpContext context)
    {
        // The user is named in the body, so this also fetches the look of somebody other than the
        // asker.
        var user = (await Gateway.BodyAsync(context)).Text("pumloId");
        return Gateway.Answer(new JsonObject { ["pumloId"] = user, ["avatar"] = looks.Current(user) });
    }

    private IResult List(HttpContext context)
    {
        var user = Gateway.Asker(context).Id;
        var (all, current) = looks.Of(user);
        return Gateway.Answer(
            new JsonObject
            {
                ["pumloId"] = user,
                ["currentId"] = current,
                ["avatars"] = all,
                ["items"] = looks.ItemsOf(user),
            }
        );
    }

    private async Task<IResult> SelectAsync(HttpContext context)
    {
        looks.Select(Gateway.Asker(context).Id, (await Gateway.BodyAsync(context)).Number("avatarId"));
        return Gateway.Done();
    }

    private async Task<IResult> UpdateAsync(HttpContext context)
    {
        var user = Gateway.Asker(context).Id;
        var look = Object((await Gateway.BodyAsync(context))["avatar"]);
        looks.Save(user, look);
        // The look still belongs to the parsed body, and a JSON node can have only one parent:
        // without the clone, adding it to the answer would throw.
        return Gateway.Answer(new JsonObject { ["pumloId"] = user, ["avatar"] = look.DeepClone() });
    }

    private async Task<IResult> ReplaceAsync(HttpContext context)
    {
        var body = await Gateway.BodyAsync(context);
        // A missing or null value is refused, but an empty array passes and hands `Replace` an
        // empty list.
        if (body["avatars"] is not JsonArray all)
            throw new RefusedException(ErrorCode.NotUnderstood, "\"avatars\" is missing.");
        var current = body.Number("selectAvatarId");
        // The list is built before `Replace` is called, so one bad entry refuses them all.
        looks.Replace(Gateway.Asker(context).Id, [.. all.Select(Object)], current);
        return Gateway.Answer(new JsonObject { ["avatars"] = all.DeepClone(), ["currentId"] = current });
    }

    private async Task<IResult> DeleteAsync(HttpContext context)
    {
        looks.Delete(Gateway.Asker(context).Id, (await Gateway.BodyAsync(context)).Number("avatarId"));
        return Gateway.Done();
    }

    private static JsonObject Object(JsonNode? node) =>
        node as JsonObject ?? throw new RefusedException(ErrorCode.NotUnderstood, "A look is missing.");
}
