/*
 * Tests of how partners upload avatars: someone signs in, gets a ticket and from it a token,
 * announces an archive with AskAsync, and posts it as a Form to the address in the answer. Two
 * tests go through with uploads, against slow senders and against archives that unpack to far more
 * than their size; the others stay with the announcements and the forms a token may take. Archive
 * builds the file for the uploads, small when packed however large its content.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Net;
using System.Net.Http.Json;
using System.Net.Sockets;
using System.Text;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public sealed class PartnerTests
{
    [Fact]
    public async Task An_endless_upload_does_not_block_others()
    {
        await using var servers = await RunningServers.StartAsync();
        var accounts = servers.Get<PartnerAccounts>();
        var evesToken = TokenOf("eve");
        var annasToken = TokenOf("anna");
        var lines = new List<TcpClient>();
        // Three uploads without a valid key and three that Eve has properly announced. The clients
        // are kept in the list, so that their connections stay open while Anna uploads.
        foreach (var key in new[] { "", "?key=guessed", "?key=", await EvesKeyAsync(), await EvesKeyAsync(), await EvesKeyAsync() })
            lines.Add(await SendSlowlyAsync($"partner/upload{key}"));

        var zip = Archive(bytes: 100);
        // Anna's complete upload must succeed while Eve's three are still waiting for the rest of
        // their bodies.
        var response = await servers.Http.PostAsync(await AskAsync(servers.Http, annasToken, zip.Length), Form(zip), OneMinute);

        Assert.Equal(HttpStatusCode.OK, response.StatusCode);
        Assert.All(lines, line => line.Dispose());

        // SignIn yields a ticket, and IssueToken exchanges it for the token that AskAsync sends.
        string TokenOf(string name) => accounts.IssueToken(accounts.SignIn(name, Path.GetTempPath()))!;

        // Announces an upload and keeps just the query of its address, such as "?key=...", since
        // SendSlowlyAsync writes the path itself.
        async Task<string> EvesKeyAsync() => new Uri((await AskAsync(servers.Http, evesToken, 100))!).Query;

        // A body of unknown length, of which only the first bytes come, counts as the longest that the route takes.
        async Task<TcpClient> SendSlowlyAsync(string path)
        {
            var line = new TcpClient("127.0.0.1", servers.Http.BaseAddress!.Port);
            // Written by hand, because HttpClient would finish the request. The body opens with
            // one chunk of three bytes, "--x", and the closing chunk of length 0 is not sent, so
            // the server cannot tell how much is to come.
            var request =
                $"POST /{path} HTTP/1.1\r\nHost: localhost\r\nContent-Type: multipart/form-data; boundary=x\r\nTransfer-Encoding: chunked\r\n\r\n3\r\n--x\r\n";
            await line.Client.SendAsync(Encoding.ASCII.GetBytes(request), OneMinute);
            // Picks out the three bad keys: an empty one, none at all and a guessed one. Their 403
            // must come although the body is unfinished. For Eve's valid keys no answer is read,
            // as the server is still waiting for the body.
            if (path.EndsWith('=') || !path.Contains("key=") || path.EndsWith("guessed"))
                Assert.Contains(" 403 ", await new StreamReader(line.GetStream()).ReadLineAsync(OneMinute));
            return line;
        }
    }

    [Fact]
    public async Task Zip_bombs_are_not_unpacked_at_the_same_time()
    {
        // Memory is judged by the peak of this ServerProcess. Its services are not at hand as in
        // the other tests, so ticket and token are fetched over HTTP.
        await using var servers = await ServerProcess.StartAsync(log: "/dev/null");
        var ticket = await (
            await servers.Host.PostAsJsonAsync("host/partner/accounts", new { name = "eve", folder = Path.GetTempPath() })
        ).Content.ReadFromJsonAsync<string>();
        var page = await servers.Host.GetStringAsync($"origin/faq/faq_cluster.html?ticket={ticket}");
        // The help page shows the token in its first code element: what follows "<code>", up to
        // the next "<".
        var token = page.Split("<code>")[1].Split('<')[0];
        // Model and thumbnail have 60 MiB each, so one archive unpacks to 120 MiB and 16 of them
        // to 1,920 MiB. The repeated bytes pack into very little.
        var zip = Archive(bytes: 60 << 20);
        var addresses = new List<string?>();
        // The uploads are announced beforehand, one by one, so that the archives themselves are
        // then posted together.
        for (var i = 0; i < 16; i++)
            addresses.Add(await AskAsync(servers.Host, token, zip.Length));

        var responses = await Task.WhenAll(addresses.Select(address => servers.Host.PostAsync(address, Form(zip))));

        Assert.All(responses, response => Assert.Equal(HttpStatusCode.OK, response.StatusCode));
        Assert.InRange(servers.PeakMegabytes, 0, 1200); // 16 of them hold 1.9 GB
    }

    [Fact]
    public async Task Announced_uploads_are_limited_and_expire()
    {
        await using var servers = await RunningServers.StartAsync();
        var accounts = servers.Get<PartnerAccounts>();
        var token = accounts.IssueToken(accounts.SignIn("eve", Path.GetTempPath()))!;
        // A hundred announcements may be open without an upload; the next gets null instead of an
        // address. Moving the servers' clock by 16 minutes lets the old ones expire and makes room
        // again.
        for (var i = 0; i < 100; i++)
            Assert.NotNull(await AskAsync(servers.Http, token, length: 100));

        Assert.Null(await AskAsync(servers.Http, token, length: 100));
        await servers.SendCommandAsync("clock +16m");
        Assert.NotNull(await AskAsync(servers.Http, token, length: 100));
    }

    /// <summary>Without a browser, the program copies the page's address, and users paste that into the field for the token.</summary>
    [Fact]
    public async Task The_address_of_the_help_page_counts_as_a_token()
    {
        await using var servers = await RunningServers.StartAsync();
        var ticket = servers.Get<PartnerAccounts>().SignIn("eve", Path.GetTempPath());
        var address = $"{servers.Http.BaseAddress}origin/faq/faq_cluster.html?language=de&ticket={ticket}";

        // The whole address, in which the ticket is not the first parameter, is sent where the
        // token belongs. The page is opened only afterwards, which shows that this use did not
        // spend the ticket, and the token on the page works too.
        Assert.NotNull(await AskAsync(servers.Http, address, length: 100));
        var page = await servers.Http.GetStringAsync(address, OneMinute);
        Assert.NotNull(await AskAsync(servers.Http, page.Split("<code>")[1].Split('<')[0], length: 100));
    }

    /// <summary>The address to which an archive of this length may be uploaded; null for a refusal.</summary>
    private static async Task<string?> AskAsync(HttpClient http, string token, int length)
    {
        // The token goes into both the header and tesmiraIdHash. The status is not looked at: a
        // refusal is an answer without an uploadUrl, which the cast turns into null, but its body
        // must still be JSON.
        using var request = new HttpRequestMessage(HttpMethod.Post, "partner/v1/upload/tesmira_avatar/policies")
        {
            Headers = { { "X-Cluster-Access-Token", token } },
            Content = JsonContent.Create(
                new
                {
                    avatarName = "A",
                    contentType = "application/zip",
                    fileName = "a.zip",
                    fileSize = length,
                    tesmiraIdHash = token,
                }
            ),
        };
        var policy = await (await http.SendAsync(request, OneMinute)).Content.ReadFromJsonAsync<JsonNode>();
        return (string?)policy!["uploadUrl"];
    }

    /// <summary>
    /// The part has to carry a file name as well, for that is what makes it a file in a multipart
    /// form.
    /// </summary>
    private static MultipartFormDataContent Form(byte[] zip) => new() { { new ByteArrayContent(zip), "file", "a.zip" } };

    /// <summary>Of the right files. The model has nothing but a description, which is an endless list.</summary>
    private static byte[] Archive(int bytes)
    {
        var model = new byte[bytes];
        model.AsSpan().Fill((byte)'[');
        "glTF\x02\0\0\0"u8.CopyTo(model);
        // A binary glTF file has its whole length at byte 8 and the length of its first chunk at
        // byte 12. The chunk's content starts after 20 bytes of headers, hence bytes - 20.
        BinaryPrimitives.WriteInt32LittleEndian(model.AsSpan(8), bytes);
        BinaryPrimitives.WriteInt32LittleEndian(model.AsSpan(12), bytes - 20);
        // Byte 20 keeps its "[" from the fill, and from 21 on come empty objects. With 100 bytes
        // the last "{}," starts at 96, and byte 99 is again "[", so the list is not closed. The
        // bound keeps the last copy inside the array.
        for (var i = 21; i < bytes - 3; i += 3)
            "{},"u8.CopyTo(model.AsSpan(i));
        // Nothing but the first four bytes of a PNG, then zeros.
        var thumbnail = new byte[bytes];
        thumbnail[0] = 0x89;
        "PNG"u8.CopyTo(thumbnail.AsSpan(1));
        var file = new MemoryStream();
        // The directory of a zip is written when the ZipArchive is disposed, so this block must
        // end before ToArray. That call still works on the stream, which is closed by then.
        using (var zip = new ZipArchive(file, ZipArchiveMode.Create))
            foreach (var (name, content) in new[] { ("avatar.vrm", model), ("thumbnail.png", thumbnail) })
            {
                // In Create mode only one entry can be open at a time, so it is closed before the
                // next is made.
                using var entry = zip.CreateEntry(name).Open();
                entry.Write(content);
            }
        return file.ToArray();
    }
}
