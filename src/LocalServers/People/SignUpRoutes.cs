/*
 * Lets a new user pick a name and one of the catalogue's first looks, and remembers that they did.
 * The client fetches the presets and sends back the id of one with a nickname, which SignUp checks
 * and stores. A row in sign_ups is what marks a user as signed up, whatever its preset says, so
 * the empty preset of earlier users counts too.
 */
namespace Tesmira.LocalServers;

/// <summary>The looks that a new user is offered, and what they chose.</summary>
[Schema("sign-up-1", "CREATE TABLE sign_ups (user TEXT PRIMARY KEY REFERENCES users (id), preset TEXT NOT NULL) STRICT")]
[Schema("sign-up-2", "INSERT OR IGNORE INTO sign_ups SELECT id, '' FROM users")] // earlier users already have an avatar
internal sealed class SignUpRoutes(Database database, Users users, Catalogue catalogue, ServerAddress address) : IFeature
{
    public void Map(Routes routes)
    {
        routes.Gateway.MapGet(
            "v2/tutorial/avatar_presets",
            () => Gateway.Answer(new Api.TutorialAvatarPresetsResponse { AvatarPresets = { Presets } })
        );
        routes.Host.MapGet("users/{id}/has-signed-up", (string id) => HasSignedUp(id));
        routes.Gateway.MapCall<Choice>("v1/streamer/sign_up", SignUp);
    }

    /// <summary>
    /// Ids count from 1 but pictures from 0: the first look is preset-1 with images/faces/0.png.
    /// SignUp checks the choice against this same list.
    /// </summary>
    private IEnumerable<Api.TutorialAvatarPresetsResponse.Types.TutorialAvatarPreset> Presets =>
        catalogue.FirstLooks.Select(
            (look, index) =>
                new Api.TutorialAvatarPresetsResponse.Types.TutorialAvatarPreset
                {
                    Id = $"preset-{index + 1}",
                    IconUrl = $"{address.Http}images/faces/{index}.png",
                    Avatar = System.Text.Json.JsonSerializer.Deserialize<Look>(look, Calls.Format)!.ToProtobuf(),
                }
        );

    private bool HasSignedUp(string user) =>
        database.Read(connection => connection.Select("SELECT 1 FROM sign_ups WHERE user = ?1", static _ => true, user).Count > 0);

    private IResult SignUp(User user, Choice choice) =>
        database.Write(connection =>
        {
            // The preset is checked first, and Rename throws for a name it refuses, so neither
            // case reaches the insert that marks the user as signed up.
            if (!Presets.Any(preset => preset.Id == choice.Preset))
                throw new RefusedException(ErrorCode.NotUnderstood, "There is no such preset.");
            users.Rename(user.Id, choice.Nickname);
            connection.Execute("INSERT OR REPLACE INTO sign_ups VALUES (?1, ?2)", user.Id, choice.Preset);
            return Gateway.Done();
        });

    private sealed record Choice(string Nickname, string Preset);
}
