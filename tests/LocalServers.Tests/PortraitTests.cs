/*
 * Tests of uploading a profile picture: which files are accepted, and how the address of the
 * picture changes. PostAsync sends a file, and IconAsync reads the resulting address from the
 * user's profile. Png makes files that have just the header and the end of a PNG, with one byte to
 * tell them apart. Anna signs in first and so is user-1; Ben is user-2.
 */
using System.Buffers.Binary;
using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public class PortraitTests
{
    [Fact]
    public async Task A_new_picture_has_a_new_address_and_changes_only_its_owners()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var before = await IconOfAnnaAsync(ben);
        var other = await IconAsync(ben, "user-2");

        await UploadAsync(anna, Png(256, 256, mark: 1));
        var first = await IconOfAnnaAsync(ben);
        // Same size, another mark: the address has to change with the content alone.
        await UploadAsync(anna, Png(256, 256, mark: 2));
        await servers.RestartAsync();
        // The restarted servers have a new address, so a client from before would still call the
        // old one.
        ben = await servers.SignInAsync("ben");
        var second = await IconOfAnnaAsync(ben);

        // Only the paths are compared, because host and port may change with the restart and would
        // make any two addresses differ.
        Assert.Equal(3, new[] { before, first, second }.Select(address => new Uri(address).AbsolutePath).Distinct().Count());
        // After the restart the picture must still be there, byte for byte, and be served without
        // a sign-in.
        Assert.Equal(Png(256, 256, mark: 2), await servers.Http.GetByteArrayAsync(new Uri(second).AbsolutePath));
        Assert.Equal(new Uri(other).AbsolutePath, new Uri(await IconAsync(ben, "user-2")).AbsolutePath);
    }

    /// <summary>
    /// In turn: an empty file, another format, a picture that is too wide, one without any width,
    /// and one whose last byte is missing. The latter three differ from an accepted file in that
    /// one respect.
    /// </summary>
    private static readonly byte[][] NoPictures =
    [
        [],
        [.. "<svg onload='alert(1)'/>"u8],
        Png(1025, 20, mark: 0),
        Png(0, 20, mark: 0),
        Png(20, 20, mark: 0)[..^1],
    ];

    /// <summary>
    /// MemberData needs a public member; each array becomes one run of the test.
    /// </summary>
    public static TheoryData<byte[]> Refused => new(NoPictures);

    [Theory, MemberData(nameof(Refused))]
    public async Task A_large_or_invalid_picture_is_refused_and_the_old_one_kept(byte[] file)
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        // Anna gets a valid picture first, so that the comparison below is about an uploaded
        // picture and not the one that users start with.
        await UploadAsync(anna, Png(20, 20, mark: 0));
        var before = await IconOfAnnaAsync(anna);

        var reply = await PostAsync(anna, file);

        Assert.Equal(HttpStatusCode.BadRequest, reply.StatusCode);
        Assert.Equal(before, await IconOfAnnaAsync(anna));
        // This file is valid, so the refusal is due to the missing sign-in alone.
        Assert.Equal(HttpStatusCode.Unauthorized, (await PostAsync(servers.Http, Png(20, 20, mark: 1))).StatusCode);
    }

    /// <summary>
    /// For uploads that are meant to succeed; a refusal throws here and not in some later
    /// comparison.
    /// </summary>
    private static async Task UploadAsync(HttpClient user, byte[] png) => (await PostAsync(user, png)).EnsureSuccessStatusCode();

    private static Task<HttpResponseMessage> PostAsync(HttpClient user, byte[] png) =>
        user.PostAsync("gateway/api/v1/streamer/image/upload", new MultipartFormDataContent { { new ByteArrayContent(png), "file", "file.png" } });

    private static Task<string> IconOfAnnaAsync(HttpClient client) => IconAsync(client, "user-1");

    private static async Task<string> IconAsync(HttpClient client, string user)
    {
        var reply = await client.PostAsJsonAsync("gateway/api/v1/streamer/get", new { pumloId = user });
        // The answer must hold a streamer with an icon, so this works for users who exist.
        return (string)(await reply.Content.ReadFromJsonAsync<JsonNode>())!["payload"]!["streamer"]!["iconUrl"]!;
    }

    /// <summary>A file with the outer form of a PNG.</summary>
    private static byte[] Png(int width, int height, byte mark)
    {
        // The 100 bytes are the beginning, zeros with the mark among them, and the 12 bytes of the
        // end.
        var file = new byte[100];
        // The signature of 8 bytes, then the length 13 and the name of the header chunk. That
        // makes 16 bytes, so width and height follow at 16 and 20, with the highest byte first as
        // PNG requires.
        byte[] start = [0x89, .. "PNG\r\n\x1A\n"u8, 0, 0, 0, 13, .. "IHDR"u8];
        byte[] end = [0, 0, 0, 0, .. "IEND"u8, 0xAE, 0x42, 0x60, 0x82];
        start.CopyTo(file, 0);
        BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(16), width);
        BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(20), height);
        // Byte 40 lies behind the header and before the end at 88, so the mark changes the content
        // but not the form.
        file[40] = mark;
        end.CopyTo(file, file.Length - end.Length);
        return file;
    }
}
