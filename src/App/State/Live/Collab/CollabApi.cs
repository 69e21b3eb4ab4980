using System.Globalization;

namespace Tesmira.Features;

/// <summary>Lets developers add and remove guests without a host. A failure is shown to the user, and the call returns false.</summary>
public sealed class CollabApi(AppGatewayServer server, ErrorHandler errorHandler)
{
    public Task<bool> JoinForEditorAsync(int mediaId) =>
        PostAsync("/api/v1/collab/request_apply", new { mediaId = mediaId.ToString(CultureInfo.InvariantCulture) });

    public Task<bool> LeaveForEditorAsync(int mediaId, string pumloId) =>
        PostAsync("/api/v1/collab/leave_guest", new { mediaId = mediaId.ToString(CultureInfo.InvariantCulture), pumloId });

    public Task<bool> AddCollabGuestForLabAsync(int mediaId, string pumloId) => PostAsync("/api/v1/collab/add_guest_force", new { mediaId, pumloId });

    private async Task<bool> PostAsync(string path, object body)
    {
        var response = await server.RequestServerWithTypeAsync<object, object>(body, server.MakeAppGatewayRequestUri(path));
        return errorHandler.Accepts(response);
    }
}
