/*
 * Fetches the ready-made looks from the gateway and converts them to TutorialAvatarPreset records
 * in the order of the reply.
 */
namespace Tesmira.Features;

/// <summary>A ready-made look for a new user.</summary>
public sealed record TutorialAvatarPreset(string Id, string IconUrl, UserAvatar UserAvatar);

public sealed class SignUpRepository(AppGatewayServer server)
{
    /// <summary>Entries without a look are left out.</summary>
    public async Task<APIResponse<TutorialAvatarPreset[]>> GetTutorialAvatarPresets(CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri("/api/v2/tutorial/avatar_presets");
        var response = await server.RequestGetProtobufAsync<Api.TutorialAvatarPresetsResponse>(uri, cancellationToken);
        // Protobuf leaves an unsent message field null, so the filter must run before UserAvatar
        // is built. Three entries, one without an avatar, give an array of two.
        return response.Select(reply =>
            reply
                .AvatarPresets.Where(preset => preset.Avatar is not null)
                .Select(preset => new TutorialAvatarPreset(preset.Id, preset.IconUrl, new UserAvatar(preset.Avatar)))
                .ToArray()
        );
    }
}
