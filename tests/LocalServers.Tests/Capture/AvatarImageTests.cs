/*
 * Drives the servers over HTTP through the upload of avatar images and checks which images they
 * accept, keep and show. An upload has three steps: a start request returns addresses, the files
 * are put there, and an end request names their hashes. Only after the last step does an image
 * count as new for its user. The helpers at the end build these requests, and StartAsync prepares
 * the content folder that the servers read. Users are numbered in the order in which they sign in,
 * so anna is user-1 and ben user-2.
 */
using System.Net;
using System.Net.Http.Json;
using System.Security.Cryptography;
using System.Text;

namespace Tesmira.LocalServers;

public class AvatarImageTests
{
    private const string Nonce = "0a1b2c3d";

    [Fact]
    public async Task An_upload_counts_only_for_its_user_with_the_right_hash_and_in_time()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var key = servers.Get<HashKeys>().Keys.MiniAvatar;
        var address = await AddressAsync(anna, look: 0);

        Assert.Equal(HttpStatusCode.OK, await PutAsync(servers, address, WebP(1)));
        // The same address can be used again until it expires, and the later file replaces the
        // earlier one. This is why the hash of WebP(1) is refused below.
        Assert.Equal(HttpStatusCode.OK, await PutAsync(servers, address, WebP(2)));
        // The address holds for the user it was issued to, so changing the name in it must not
        // open another user's place.
        Assert.Equal(HttpStatusCode.Forbidden, await PutAsync(servers, address.Replace("user-1", "user-2"), WebP(2)));
        Assert.False(await EndAsync(anna, 0, WebP(1), key));
        Assert.False(await EndAsync(anna, 0, WebP(2), "another key"));
        // Hash and key are right, but Ben has uploaded nothing himself.
        Assert.False(await EndAsync(ben, 0, WebP(2), key));
        Assert.Empty(servers.Get<AvatarImages>().FindNew("user-1", "", "mini"));
        Assert.True(await EndAsync(anna, 0, WebP(2), key));

        // A day later the address has expired. The restart then shows that both the key and the
        // finished image were stored, not just held in memory.
        await servers.SendCommandAsync("clock +1d");
        Assert.Equal(HttpStatusCode.Forbidden, await PutAsync(servers, address, WebP(3)));
        await servers.RestartAsync();
        Assert.Equal(key, servers.Get<HashKeys>().Keys.MiniAvatar);
        Assert.Equal(WebP(2), Assert.Single(servers.Get<AvatarImages>().FindNew("user-1", "", "mini")).Layers[0]);
        servers.Get<AvatarImages>().MarkShown("user-1", "mini");
        Assert.Empty(servers.Get<AvatarImages>().FindNew("user-1", "", "mini"));
    }

    [Fact]
    public async Task An_image_that_is_named_repeatedly_is_read_once()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        var key = servers.Get<HashKeys>().Keys.MiniAvatar;
        // The mark is followed by four million zeros. Named 15,000 times, the image would come to
        // 60 GB if it were read each time.
        byte[] image = [.. WebP(1), .. new byte[4_000_000]];
        await PutAsync(servers, await AddressAsync(anna, look: 0), image);

        // If the servers read the image each time that it is named, nobody else could write to the database for minutes.
        Assert.True(await EndAsync(anna, 0, image, key, times: 15_000));
    }

    [Fact]
    public async Task The_images_after_a_deleted_look_move_up()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        for (byte look = 0; look < 3; look++)
        {
            // Each look gets another height, since equal looks would share one image and not be
            // offered an upload of their own.
            await SaveAsync(anna, look, tall: look);
            await PutAsync(servers, await AddressAsync(anna, look), WebP(look));
            Assert.True(await EndAsync(anna, look, WebP(look), servers.Get<HashKeys>().Keys.MiniAvatar));
        }

        await anna.PostAsJsonAsync(Url("v2/mini_avatar/delete_and_shift"), new { deletedAvatarID = 0 }, TestContext.Current.CancellationToken);

        // Look 0 took its image with it. The images marked 1 and 2 now belong to looks 0 and 1, so
        // the pairs are (new number, old mark).
        Assert.Equal(
            [(0, 1), (1, 2)],
            servers.Get<AvatarImages>().FindNew("user-1", "", "mini").Select(image => (image.Look, (int)image.Layers[0][^1]))
        );
    }

    [Fact]
    public async Task Only_different_looks_of_the_user_get_images()
    {
        await using var servers = await StartAsync();
        var anna = await servers.SignInAsync("anna");
        await SaveAsync(anna, look: 1, tall: 1);
        await SaveAsync(anna, look: 2, tall: 1);
        // Looks 1 and 2 are the same, so the first stands for both.
        Assert.Equal([0, 1], await WantedAsync(anna));

        await anna.PostAsJsonAsync(Url("v1/avatar/select"), new { avatarId = 2 }, TestContext.Current.CancellationToken);
        // Of two equal looks the selected one is preferred, so 2 now takes the place of 1.
        Assert.Equal([2], await WantedAsync(anna)); // 0 is ready-made

        static async Task<IEnumerable<long>> WantedAsync(HttpClient user) =>
            (await StartUploadAsync(user, 0, 1, 2)).UploadURLs.Select(static look => (long)look.AvatarID);
    }

    /// <summary>
    /// StartAsync prepares a text file and a stamp image for German but neither for Dutch, which
    /// falls back to English. A value with path parts must count as an unknown language too, and
    /// not reach a file by its path.
    /// </summary>
    [Theory]
    [InlineData("de", "de")]
    [InlineData("nl", "en")]
    [InlineData("../stamps/13_de", "en")]
    public async Task A_stamp_for_two_shows_a_friend_and_has_its_words_in_the_language_of_the_viewer(string language, string expected)
    {
        await using var servers = await StartAsync();
        await UploadPairAsync(servers, "anna", mark: 10);
        await UploadPairAsync(servers, "ben", mark: 20);
        Assert.Empty(await ShownAsync());

        var users = servers.Get<Users>();
        servers.Get<Follows>().Follow(users.Get("user-1"), users.Get("user-2"));
        // Following in one direction does not make friends; the stamp appears only once both
        // follow each other.
        Assert.Empty(await ShownAsync());
        servers.Get<Follows>().Follow(users.Get("user-2"), users.Get("user-1"));

        var layers = Assert.Single(await ShownAsync()).Layers;
        // The layers lie from back to front: the background, the guest, the owner and the words.
        // The prepared stamp files contain their own names as text, so they can be compared as
        // strings.
        Assert.Equal(["back", expected], [Encoding.UTF8.GetString(layers[0]), Encoding.UTF8.GetString(layers[^1])]);
        // The viewer, anna, is the owner with mark 10, and her friend ben is the guest with mark
        // 20. Both uploaded both roles, so the last byte tells whose image was taken and in which
        // role.
        Assert.Equal([20 + AvatarImageKind.Guest, 10 + AvatarImageKind.Owner], layers[1..^1].Select(layer => (int)layer[^1]));

        async Task<ShownImage[]> ShownAsync()
        {
            // Escaped, because one of the tested languages contains slashes.
            var path = $"host/users/user-1/new-stamps?language={Uri.EscapeDataString(language)}";
            var shown = await servers.Http.SendAsync(servers.HostRequest(HttpMethod.Get, path), TestContext.Current.CancellationToken);
            return (await shown.Content.ReadFromJsonAsync<ShownImage[]>(TestContext.Current.CancellationToken))!;
        }
    }

    /// <summary>Uploads both layers of the stamp for two.</summary>
    /// <param name="mark">Plus the layer's number, the last byte of the image.</param>
    private static async Task UploadPairAsync(RunningServers servers, string name, int mark)
    {
        var user = await servers.SignInAsync(name);
        var start = await user.PostAsync(Url("v2/closed_chat/avatar_stamp/upload/start"), null, TestContext.Current.CancellationToken);
        var content = await start.Content.ReadAsByteArrayAsync(TestContext.Current.CancellationToken);
        var stamp = Assert.Single(Api.ClosedChatAvatarStampUploadStartResponse.Parser.ParseFrom(content).UploadParams);
        foreach (var layer in stamp.UploadUrls)
            await PutAsync(servers, layer.UploadUrl_, WebP((byte)(mark + (int)layer.LayerType)));
        // The end request must repeat exactly the bytes that were put, hashed with the stamp key
        // and not with the one for mini avatars.
        var hashes = stamp.UploadUrls.Select(layer => new
        {
            stampMasterId = stamp.StampMasterId,
            layerType = (int)layer.LayerType,
            hash = HashOf(WebP((byte)(mark + (int)layer.LayerType)), servers.Get<HashKeys>().Keys.AvatarStamp),
        });
        var end = new { nonce = Nonce, hashes };
        await user.PostAsJsonAsync(Url("v2/closed_chat/avatar_stamp/upload/end"), end, TestContext.Current.CancellationToken);
    }

    /// <summary>
    /// Saves a look that differs from others only by its height, so equal values of tall make equal
    /// looks.
    /// </summary>
    private static async Task SaveAsync(HttpClient user, int look, int tall)
    {
        var avatar = RunningServers.Look(look, 1);
        avatar["tall"] = tall;
        await user.PostAsJsonAsync(Url("v1/avatar/update"), new { avatar }, TestContext.Current.CancellationToken);
    }

    /// <summary>
    /// Starts servers whose content has one image kind for a single avatar, id 1, and one for a
    /// pair, id 13. EndAsync sends the first id, and the stamp files carry the second in their
    /// names.
    /// </summary>
    private static Task<RunningServers> StartAsync() =>
        RunningServers.StartAsync(prepare: folder =>
        {
            var content = Path.Combine(folder, "content");
            var stamps = Directory.CreateDirectory(Path.Combine(content, "master", "files", "stamps")).FullName;
            foreach (var part in (string[])["back", "en", "de"])
                File.WriteAllText(Path.Combine(stamps, $"13_{part}.png"), part);
            var german = Directory.CreateDirectory(Path.Combine(content, "built-in", "Tesmira", "Localize", "de")).FullName;
            File.WriteAllText(Path.Combine(german, "string.json"), "{}");
            File.WriteAllText(
                Path.Combine(content, "master", "avatar-images.json"),
                """[{"kind":"mini","id":1,"name":"Stand"},{"kind":"pair","id":13,"name":"HighFive"}]"""
            );
        });

    private static string Url(string path) => "/gateway/api/" + path;

    /// <summary>
    /// Builds the 12-byte head of a WebP file plus one byte that tells the images apart. The tests
    /// read that byte back as the last one.
    /// </summary>
    private static byte[] WebP(byte mark) => [.. "RIFF\0\0\0\0WEBP"u8, mark];

    /// <summary>
    /// Asks for one look and one image, so the first entry of both lists is the wanted one.
    /// </summary>
    private static async Task<string> AddressAsync(HttpClient user, int look) =>
        (await StartUploadAsync(user, look)).UploadURLs[0].MiniAvatarUploadURLs[0].UploadURL;

    /// <summary>
    /// The request is JSON but the reply is a protobuf message, so it is parsed from its bytes.
    /// </summary>
    private static async Task<Api.MiniAvatarUploadStartResponse> StartUploadAsync(HttpClient user, params int[] avatarIds)
    {
        var reply = await user.PostAsJsonAsync(Url("v2/mini_avatar/upload/start"), new { count = 1, avatarIds });
        return Api.MiniAvatarUploadStartResponse.Parser.ParseFrom(await reply.Content.ReadAsByteArrayAsync());
    }

    private static async Task<HttpStatusCode> PutAsync(RunningServers servers, string address, byte[] file) =>
        (await servers.Http.PutAsync(address, new ByteArrayContent(file))).StatusCode;

    /// <summary>
    /// MD5 over the file, then the nonce and the key as text, in lowercase hex. The order matters,
    /// as the servers compute the same.
    /// </summary>
    private static string HashOf(byte[] file, string key) =>
        Convert.ToHexStringLower(MD5.HashData([.. file, .. Encoding.UTF8.GetBytes(Nonce + key)]));

    /// <summary>
    /// Returns whether the servers accepted the hashes. With times above 1, the same image is named
    /// that often in one request.
    /// </summary>
    private static async Task<bool> EndAsync(HttpClient user, int avatarId, byte[] file, string key, int times = 1)
    {
        var hashes = Enumerable.Repeat(new { masterId = 1, hash = HashOf(file, key) }, times);
        var body = new { nonce = Nonce, deployImageHashes = new[] { new { avatarId, hashes } } };
        return (await user.PostAsJsonAsync(Url("v2/mini_avatar/upload/end"), body)).IsSuccessStatusCode;
    }
}
