/*
 * Checks form answers against running servers, through the same calls for upload, submit and get
 * that a signed-in client makes. WriteTables supplies one form with a required text and an
 * optional picture, and the small helpers below turn each call into a value that can be asserted.
 * A picture has to be uploaded first, because its answer carries the address that the upload
 * returned. Post codes are the exception and are tested on FormCatalogue directly.
 */
using Google.Protobuf;
using Answer = Tesmira.Tesmira.Api.FormSubmissionSubmitRequest.Types.SubmissionSection;

namespace Tesmira.LocalServers;

public class FormTests
{
    private const string Calls = "gateway/api/v2/form_submission/";
    /// <summary>
    /// Only the first four bytes are those of a PNG file; the rest is filler, and the upload must
    /// still accept it.
    /// </summary>
    private static readonly byte[] Png = [0x89, (byte)'P', (byte)'N', (byte)'G', 1, 2, 3];

    /// <summary>
    /// Full-width digits and hyphens become plain ones, and seven bare digits get a hyphen after
    /// the third. A hyphen in another place or a space gives null.
    /// </summary>
    [Theory]
    [InlineData("1000001", "100-0001")]
    [InlineData("１００－０００１", "100-0001")]
    [InlineData("12-34567", null)]
    [InlineData("100 0001", null)]
    public void Post_codes_are_read_in_either_width(string typed, string? normal) => Assert.Equal(normal, FormCatalogue.NormalPostCode(typed));

    [Fact]
    public async Task Answers_are_checked_and_only_their_user_reads_them()
    {
        await using var servers = await RunningServers.StartAsync(prepare: WriteTables);
        var ann = await servers.SignInAsync("ann");
        var eve = await servers.SignInAsync("eve");
        var picture = await UploadAsync(ann, Png);
        // Each answer fills only the field of its own type. The other stays an empty string, as
        // protobuf strings are never null, and is compared as such below.
        Answer words = new()
        {
            SectionId = 1,
            Type = Api.FormSectionType.FreeText,
            Text = "secret",
        };
        Answer image = new()
        {
            SectionId = 2,
            Type = Api.FormSectionType.ImageUpload,
            ImageUrl = picture,
        };

        // The refusals come before the one valid submission, so that each fails for its own reason
        // and leaves no answer behind.
        Assert.Null(await UploadAsync(ann, "no picture"u8.ToArray()));
        Assert.False(await SubmitAsync(ann, image), "a required section is missing");
        // The copy constructor clones the message, so the blank text does not reach the answer
        // used later.
        Assert.False(await SubmitAsync(ann, new(words) { Text = " " }, image), "a required answer is blank");
        Assert.False(await SubmitAsync(eve, words, image), "the picture is another's");
        Assert.True(await SubmitAsync(ann, words, image));

        Assert.Equal(
            [("secret", ""), ("", picture!)],
            (await GetAsync(ann)).SubmittedSectionList.Select(answer => (answer.Text, answer.SubmittedImageUrl))
        );
        // Eve's refused attempt must not have been stored, and Ann's answers must not be shown to
        // her.
        Assert.Empty((await GetAsync(eve)).SubmittedSectionList);
        Assert.Equal(Png, await servers.Http.GetByteArrayAsync(picture));

        // The form is open for one day. The answers are those accepted above, so only the date can
        // be the reason now.
        await servers.SendCommandAsync("clock +2d");
        Assert.False(await SubmitAsync(ann, words, image), "the form has closed");
    }

    private static void WriteTables(string folder)
    {
        // Single throws unless exactly one folder named master exists, which keeps the tables from
        // landing in the wrong place.
        var master = Directory.GetDirectories(folder, "master", SearchOption.AllDirectories).Single();
        File.WriteAllText(Path.Combine(master, "forms.json"), """[{"id":1,"title":"A","days":1}]""");
        File.WriteAllText(
            Path.Combine(master, "form-sections.json"),
            """[{"id":1,"form":1,"type":"FreeText","required":true,"title":"B"},{"id":2,"form":1,"type":"ImageUpload","title":"C"}]"""
        );
    }

    /// <summary>
    /// Uploads for form 1, section 2, the picture section. The reply is JSON, unlike the protobuf
    /// of the other calls, and a missing imageUrl becomes null.
    /// </summary>
    private static async Task<string?> UploadAsync(HttpClient user, byte[] file)
    {
        var reply = await user.PostAsync(Calls + "upload/1/2", new MultipartFormDataContent { { new ByteArrayContent(file), "file", "file.png" } });
        return (string?)System.Text.Json.Nodes.JsonNode.Parse(await reply.Content.ReadAsStringAsync())!["payload"]!["imageUrl"];
    }

    /// <summary>
    /// Reports success alone, so the messages in the asserts say which rule is meant.
    /// </summary>
    private static async Task<bool> SubmitAsync(HttpClient user, params Answer[] answers) =>
        (
            await PostAsync(user, "submit", new Api.FormSubmissionSubmitRequest { FormId = 1, SubmissionSectionList = { answers } })
        ).IsSuccessStatusCode;

    private static async Task<Api.FormSubmissionGetResponse> GetAsync(HttpClient user) =>
        Api.FormSubmissionGetResponse.Parser.ParseFrom(
            await (await PostAsync(user, "get", new Api.FormSubmissionGetRequest { FormId = 1 })).Content.ReadAsByteArrayAsync()
        );

    /// <summary>
    /// Sends the bare protobuf bytes as the body.
    /// </summary>
    private static Task<HttpResponseMessage> PostAsync(HttpClient user, string path, IMessage message) =>
        user.PostAsync(Calls + path, new ByteArrayContent(message.ToByteArray()));
}
