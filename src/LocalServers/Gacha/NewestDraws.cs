using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http.HttpResults;

namespace Tesmira.LocalServers;

/// <summary>The answer to each user's newest draw, for a program that never got it. It asks by the id that it gave its request.</summary>
internal sealed class NewestDraws
{
    private readonly ConcurrentDictionary<string, (string Request, ReadOnlyMemory<byte> Answer)> _newest = [];

    /// <summary>The filter of a route that draws.</summary>
    public async ValueTask<object?> KeepAsync(EndpointFilterInvocationContext call, EndpointFilterDelegate next)
    {
        var answer = await next(call);
        if (answer is FileContentHttpResult { FileContents: var drawn })
            _newest[Gateway.Asker(call.HttpContext).Id] = (call.HttpContext.Request.Headers["x-pumlo-request-id"].ToString(), drawn);
        return answer;
    }

    public IResult Find(User user, string request) =>
        _newest.TryGetValue(user.Id, out var newest) && newest.Request == request
            ? Results.Bytes(newest.Answer, "application/x-protobuf")
            : Results.NotFound();
}
