/*
 * Checks who can read a player's photo and that it is deleted after its live has ended. The test
 * begins a live as one player, uploads a photo, reads it as another player and without signing in,
 * then finishes the live and moves the servers' clock until the photo and a gift caption are gone.
 */
using System.Net;

namespace Tesmira.LocalServers;

public class GamePhotoTests
{
    [Fact]
    public async Task Photos_of_players_are_only_for_those_who_may_watch_and_are_deleted_after_the_live()
    {
        await using var servers = await RunningServers.StartAsync(prepare: folder =>
            File.WriteAllText(
                Path.Combine(folder, "content", "master", "live-games.json"),
                """[{"id":1,"name":"Photos","serviceName":"photos","imageType":3}]"""
            )
        );
        var anna = await servers.SignInAsync("anna");
        // The path holds the live's number as its third part and ends in the user and image type,
        // so the upload below must use user-1 and type 3.
        var photo = $"storage/game-photos/{await LiveTests.BeginAsync(anna)}/user-1-3.png";
        var form = new MultipartFormDataContent { { new ByteArrayContent([1, 2, 3]), "file", "file.png" }, { new StringContent("3"), "imageType" } };
        (await anna.PostAsync("gateway/api/v1/avatar/image/upload/user-1", form)).EnsureSuccessStatusCode();

        Assert.Equal([1, 2, 3], await (await servers.SignInAsync("ben")).GetByteArrayAsync(photo));
        Assert.Equal(HttpStatusCode.Unauthorized, (await servers.Http.GetAsync(photo)).StatusCode);

        // They outlast their live only for a while, as the captions of its gifts do.
        var live = int.Parse(photo.Split('/')[2]);
        var database = servers.Get<Database>();
        // This row is inserted directly, so the loop below has a caption whose deletion it can
        // wait for.
        database.Write(connection => connection.Execute("INSERT INTO captions (prefix, png) VALUES (?1, x'00')", $"{live}_7"));
        await LiveTests.CallAsync(anna, "v1/live/finish", live);
        await servers.SendCommandAsync("clock +1h");
        // Polling allows for a deletion that comes later than the command's reply. After one real
        // minute the token cancels the delay, which fails the test instead of letting it hang.
        var timeout = new CancellationTokenSource(TimeSpan.FromMinutes(1)).Token;
        while (
            servers.Get<Uploads>().Has(photo["storage/".Length..])
            || database.Read(connection => connection.Select("SELECT 1 FROM captions", static _ => true)).Count > 0
        )
            await Task.Delay(20, timeout);
    }
}
