/*
 * Wraps the gateway's requests for reading and leaving a talk and for looking up a member, and
 * also reads a talk's status from JSON that the host passes on. FetchVosselAsync converts the
 * protobuf reply with ToVosselResponse, so both ways yield the same VosselResponse. No state is
 * kept here.
 */
namespace Tesmira.Features;

/// <summary>The server's calls about a talk. What to do about a failure is the caller's business.</summary>
public sealed class VosselRepository(AppGatewayServer server)
{
    /// <summary>Returns a talk with an empty endpoint or host if the reply has none.</summary>
    public static VosselResponse ToVosselResponse(Api.VosselStatusGetResponse status) =>
        new(
            new Vossel
            {
                VosselId = status.VosselId,
                ThumbnailUrl = status.ThumbnailUrl,
                Wss = new(status.Wss?.EndpointUrl ?? ""),
                Host = new(status.Host?.PumloId ?? ""),
                Guests = [.. status.Guests.Select(static guest => new VosselStreamer(guest.PumloId))],
            }
        );

    public async Task<APIResponse<VosselResponse>> FetchVosselAsync(string vosselId, CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri("api/v2/vossel/status/get");
        var response = await server.RequestProtobufAsync<VosselRequest, Api.VosselStatusGetResponse>(new(vosselId), uri, cancellationToken);
        // Missing parts of the reply become empty strings in this step, which lets VosselEmulator
        // use the endpoint without a null check.
        return response.Select(ToVosselResponse);
    }

    public Task<APIResponse> LeaveVosselAsync(string vosselId, CancellationToken cancellationToken) =>
        server.RequestProtobufAsync(new VosselRequest(vosselId), server.MakeAppGatewayRequestUri("api/v2/vossel/leave"), cancellationToken);

    public async Task<APIResponse<VosselStreamerInfo>> FetchVosselStreamerInfoAsync(string pumloId, CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri("api/v1/vossel/streamer/info");
        var response = await server.RequestServerWithTypeAsync<VosselStreamer, StreamerInfoResponse>(new(pumloId), uri, cancellationToken);
        return response.Select(static reply => reply.Payload);
    }

    /// <summary>
    /// The predicate accepts everything. VosselService.UpdateStatus then decides by the error, the
    /// payload and the talk's id whether to use the result.
    /// </summary>
    public APIResponse<VosselResponse> EvaluateFetchVosselResponse(string json) =>
        server.EvaluateResponseJson<VosselResponse>(json, static _ => true);

    private sealed record VosselRequest(string VosselId);

    private sealed record StreamerInfoResponse(VosselStreamerInfo Payload);
}
