using System.Security.Cryptography;
using System.Text;

namespace Tesmira.LocalServers;

/// <summary>The key with which a program calls the servers as a host. It is in the address file, and valid as long as this process runs.</summary>
internal sealed class HostKey
{
    public string Text { get; } = RandomNumberGenerator.GetHexString(32, lowercase: true);

    public async ValueTask<object?> CheckAsync(EndpointFilterInvocationContext call, EndpointFilterDelegate next)
    {
        var authorization = Encoding.UTF8.GetBytes(call.HttpContext.Request.Headers.Authorization.ToString());
        if (!CryptographicOperations.FixedTimeEquals(authorization, Encoding.UTF8.GetBytes("Bearer " + Text)))
            return Results.Unauthorized();
        try
        {
            return await next(call);
        }
        catch (RefusedException refused)
        {
            return Results.Text(refused.Message, statusCode: refused.Status);
        }
    }
}
