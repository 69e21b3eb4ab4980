/*
 * Takes in an avatar through three calls, tied together by two random values. MakePolicyAsync
 * checks the access token and the announced file, then answers with an upload address holding a
 * one-time key and a status address holding the avatar id. ReceiveAsync exchanges the key for its
 * policy, unpacks the archive and has Keep write the files. The status route reports the verdict
 * that these steps leave under the avatar id. Policies and verdicts live in memory only, so a
 * restart forgets uploads under way.
 */
using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Tesmira.LocalServers;

/// <summary>
/// The partner platform to which users export their avatars. It checks token and file, and puts the file into the folder of the token's account.
/// </summary>
internal sealed class PartnerRoutes(PartnerAccounts accounts, PartnerPages pages, ServerAddress address, TimeProvider time) : IFeature
{
    /// <summary>
    /// 15 &lt;&lt; 20 is 15,728,640 bytes. It limits both the size announced for a policy and the
    /// request that carries the file.
    /// </summary>
    private const int MaxBytes = 15 << 20;
    private const int MaxIdHashLength = 128;

    /// <summary>For each account, so that unused policies cannot fill the memory.</summary>
    private const int MaxPolicies = 100;
    private static readonly TimeSpan PolicyValidFor = TimeSpan.FromMinutes(15);

    private readonly ConcurrentDictionary<string, Policy> _policies = [];
    private readonly ConcurrentDictionary<string, Verdict> _verdicts = [];

    /// <summary>One at a time: a small archive may hold a hundred megabytes.</summary>
    private readonly SemaphoreSlim _unpacking = new(1);

    /// <summary>
    /// Read anew for each archive, so the partner-triangles command takes effect from the next
    /// upload without a restart.
    /// </summary>
    private int _maxTriangles = 100_000;

    public void Map(Routes routes)
    {
        routes.Host.MapPost("partner/accounts", (Delegate)SignInAsync);
        var api = routes.Open.MapGroup("partner").AddEndpointFilter(RefuseBrokenBodiesAsync);
        api.MapPost("v1/upload/tesmira_avatar/policies", (Delegate)MakePolicyAsync);
        api.MapPost("upload", (Delegate)ReceiveAsync).TakesUpTo(MaxBytes);
        api.MapGet(
            "status/{id}",
            (string id) => _verdicts.TryGetValue(id, out var verdict) ? Results.Json(verdict, Calls.Format) : Results.NotFound()
        );
        api.MapGet("app", (HttpRequest request) => pages.App(request.Headers.AcceptLanguage.ToString())).AllowAnonymous();
        routes
            .Open.MapGet(
                "origin/faq/faq_cluster.html",
                (HttpRequest request, string? ticket, string? language) =>
                    pages.Help(language ?? request.Headers.AcceptLanguage.ToString(), accounts.IssueToken(ticket ?? ""))
            )
            .AllowAnonymous();
        routes.Commands.Add("partner-triangles", (int most) => _maxTriangles = most);
    }

    private static IResult Refuse(string type, string title) =>
        Results.Json(
            new
            {
                type,
                title,
                detail = title,
            },
            statusCode: StatusCodes.Status400BadRequest
        );

    /// <summary>
    /// Turns a refusal thrown by a handler of the group into the same kind of 400 answer that
    /// Refuse gives for failed checks. A bad avatar archive doesn't get this far, because
    /// ReceiveAsync turns it into a verdict.
    /// </summary>
    private static async ValueTask<object?> RefuseBrokenBodiesAsync(EndpointFilterInvocationContext call, EndpointFilterDelegate next)
    {
        try
        {
            return await next(call);
        }
        catch (Exception error) when (error is RefusedException or InvalidDataException)
        {
            return Refuse("invalid_request", error.Message);
        }
    }

    private async Task<IResult> SignInAsync(HttpContext context)
    {
        var (name, folder) = await Calls.ReadAsync<Account>(context);
        // A relative folder such as "avatars" is refused, since its place would depend on the
        // server's working directory.
        return Path.IsPathFullyQualified(folder) ? Results.Json(accounts.SignIn(name, folder)) : Results.BadRequest();
    }

    private async Task<IResult> MakePolicyAsync(HttpContext context)
    {
        if (accounts.Find(context.Request.Headers["X-Cluster-Access-Token"].ToString().Trim()) is not { } account)
            return Results.Unauthorized();
        RequestBodies.CountFor(context, $"partner {account.Name}");
        var request = await Calls.ReadAsync<PolicyRequest>(context);
        if (request.FileSize > MaxBytes)
            return Refuse("large_avatar_file_detected", "The file is too large.");
        if (request.TesmiraIdHash.Length is 0 or > MaxIdHashLength || request.ContentType != "application/zip")
            return Refuse("invalid_request", "An avatar comes as a zip archive, with the hash of its user.");
        if (accounts.IsLinkedElsewhere(account, request.TesmiraIdHash))
            return Refuse("duplicate_id_hash", "This user's avatars go to another account.");
        // This comes before the count, so that lapsed policies don't use up the account's
        // allowance. With 100 still open, the next request is refused.
        ForgetLapsedPolicies();
        if (_policies.Values.Count(policy => policy.Account.Name == account.Name) >= MaxPolicies)
            return Refuse("too_many_uploads", "Too many uploads were announced and never made.");
        var avatarId = RandomNumberGenerator.GetHexString(16, lowercase: true);
        var key = RandomNumberGenerator.GetHexString(48);
        _policies[key] = new Policy(avatarId, account, request.TesmiraIdHash, request.FileSize, time.GetUtcNow() + PolicyValidFor);
        // The verdict exists before the client learns the id, so its first status request finds
        // VALIDATING instead of a 404.
        _verdicts[avatarId] = new Verdict(avatarId, "VALIDATING");
        return Results.Json(
            new
            {
                avatarId,
                request.AvatarName,
                request.ContentType,
                request.FileName,
                fileSize = $"{request.FileSize}",
                statusApiUrl = $"{address.Http}partner/status/{avatarId}",
                form = new { avatarId },
                uploadUrl = $"{address.Http}partner/upload?key={key}",
            }
        );
    }

    /// <summary>The key is part of the address, so that strangers are refused before they send anything.</summary>
    private async Task<IResult> ReceiveAsync(HttpContext context, string key = "")
    {
        if (!_policies.TryGetValue(key, out var policy))
            return Results.StatusCode(StatusCodes.Status403Forbidden);
        RequestBodies.CountFor(context, $"partner {policy.Account.Name}");
        var form = await Calls.ReadFormAsync(context);
        // The key is removed last, so a missing file or a length other than the announced one
        // leaves the policy for another try. Of two simultaneous uploads with one key, only the
        // one whose TryRemove succeeds goes on.
        if (form.Files["file"] is not { } file || file.Length != policy.FileSize || !_policies.TryRemove(key, out _))
            return Results.StatusCode(StatusCodes.Status403Forbidden);
        // The wait stays outside the try block: if the request is aborted here, the finally block
        // must not release a turn that was never taken.
        await _unpacking.WaitAsync(context.RequestAborted);
        try
        {
            using var zip = file.OpenReadStream();
            Keep(policy, AvatarArchive.Read(zip, _maxTriangles));
            _verdicts[policy.AvatarId] = new Verdict(policy.AvatarId, "COMPLETED");
        }
        catch (Exception error) when (error is InvalidDataException or IOException or UnauthorizedAccessException or DiskFullException)
        {
            // The user reads what is wrong with the archive, but failures of the disk or the
            // folder are reported only as storage_error.
            _verdicts[policy.AvatarId] = new Verdict(policy.AvatarId, "ERROR", error is InvalidDataException ? error.Message : "storage_error");
        }
        finally
        {
            _unpacking.Release();
        }
        // Even a rejected archive gets a 200 here. The client learns the outcome from the status
        // address.
        return Results.Ok();
    }

    /// <summary>
    /// A ConcurrentDictionary allows removal during the loop. If an upload takes the policy first,
    /// TryRemove fails here and the verdict stays for that upload.
    /// </summary>
    private void ForgetLapsedPolicies()
    {
        foreach (var (key, policy) in _policies)
            if (policy.Ends < time.GetUtcNow() && _policies.TryRemove(key, out _))
                _verdicts.TryRemove(policy.AvatarId, out _);
    }

    /// <summary>
    /// Links the user's hash to the account only after both files are written, so a failed write
    /// creates no link. The first four characters of the avatar id help to tell apart avatars saved
    /// within the same second.
    /// </summary>
    private void Keep(Policy policy, AvatarArchive avatar)
    {
        var name = Path.Combine(
            Directory.CreateDirectory(policy.Account.Folder).FullName,
            $"avatar-{time.GetLocalNow():yyyyMMdd-HHmmss}-{policy.AvatarId[..4]}"
        );
        File.WriteAllBytes(name + ".vrm", avatar.Vrm);
        File.WriteAllBytes(name + ".png", avatar.Thumbnail);
        accounts.Link(policy.Account, policy.IdHash);
    }

    private sealed record Account(string Name, string Folder);

    [CamelCase]
    private sealed record PolicyRequest(string AvatarName, string ContentType, string FileName, int FileSize, string TesmiraIdHash);

    private sealed record Policy(string AvatarId, PartnerAccount Account, string IdHash, int FileSize, DateTimeOffset Ends);

    private sealed record Verdict(string FileId, string Status, string Reason = "");
}
