/*
 * Runs AvatarImageUploadRun against a storage that keeps the files in memory and fails a set
 * number of times, then checks the status, the files sent and the hashes. Encoding needs real
 * time, so Finish turns frames until the upload's task ends. The last test covers the choice of a
 * texture by language.
 */
using Engine;
using static Tesmira.Features.AvatarImageLayer;

namespace Tesmira.Features;

public sealed class AvatarImageUploadRunTests
{
    /// <summary>
    /// A round sends all three files even if one fails. One failure with a retry therefore gives 3
    /// + 3 = 6 uploads, and without a retry 3.
    /// </summary>
    [Theory]
    [InlineData(0, false, AvatarImageUploadStatus.Success, 3)]
    [InlineData(1, true, AvatarImageUploadStatus.Success, 6)]
    [InlineData(1, false, AvatarImageUploadStatus.UploadError, 3)]
    public void After_a_failure_the_user_can_send_all_images_again(int failures, bool retry, AvatarImageUploadStatus expected, int uploads)
    {
        using var app = TestApp.Start();
        var storage = new Storage(failures);
        var run = new AvatarImageUploadRun(storage, "key", (_, _) => Task.FromResult(retry));

        var (status, hashes) = Finish(app, run.UploadAsync(_ => Export(8), [Order(1), Order(2), Order(3)], null, default));

        Assert.Equal((expected, uploads), (status, storage.Files.Count));
        Assert.Equal(status == AvatarImageUploadStatus.Success ? [1, 2, 3] : [], hashes.Select(image => image.MasterId));
        // Every order exports the same picture, so the last file's bytes serve for all three
        // hashes. After a failed upload the list is empty and this passes at once.
        Assert.All(hashes, image => Assert.Equal(AvatarImageUploadObject.ComputeHash(storage.Files[^1], run.Nonce, "key"), image.Hash));
    }

    /// <summary>
    /// Only the second order is spoilt, in one way per case: no address, two layers where Export
    /// gives one picture, or too great a width. The callback would agree to a retry, yet the status
    /// must be ExportError.
    /// </summary>
    [Theory]
    [InlineData("", 1, 8)]
    [InlineData("http://storage/2", 2, 8)]
    [InlineData("http://storage/2", 1, 20_000)] // wider than a WebP file can be
    public void An_image_that_lacks_an_address_or_a_layer_or_cannot_be_encoded_ends_the_upload(string url, int layers, int width)
    {
        using var app = TestApp.Start();
        var run = new AvatarImageUploadRun(new Storage(0), "key", (_, _) => Task.FromResult(true));

        var (status, _) = Finish(
            app,
            run.UploadAsync(_ => Export(width), [Order(1), Order(2) with { UrlOf = _ => url, Layers = layers }], null, default)
        );

        Assert.Equal(AvatarImageUploadStatus.ExportError, status);
    }

    /// <summary>
    /// Front_ko is in the list, so "ko" gets it. Front_de is not, so "de" falls back to English,
    /// which need not be listed. A name without a language stays as it is.
    /// </summary>
    [Theory]
    [InlineData("AS0001_Front_ja", "ko", "AS0001_Front_ko")]
    [InlineData("AS0001_Front_ja", "de", "AS0001_Front_en")]
    [InlineData("AS0001_Front_ja", "", "AS0001_Front_en")]
    [InlineData("AS0001_Back", "ko", "AS0001_Back")]
    public void Lettering_is_in_the_users_language_or_in_English(string name, string language, string loaded) =>
        Assert.Equal(loaded, AvatarImageTextureUtil.Localize(name, new(language, ["AS0001_Back", "AS0001_Front_ko"])));

    private static AvatarImageOrder Order(int id) => new(id, null!, new(), _ => $"http://storage/{id}");

    private static Task<List<AvatarImageExportResult>> Export(int width) =>
        Task.FromResult<List<AvatarImageExportResult>>([new(new ImageTexture(width, 8), LayerType.Owner, 0)]);

    /// <summary>The encoder's thread goes by the wall clock.</summary>
    private static T Finish<T>(TestApp app, Task<T> task)
    {
        // Each turn advances the app and looks again, for a minute at most.
        Assert.True(
            SpinWait.SpinUntil(
                () =>
                {
                    app.Frames();
                    return task.IsCompleted;
                },
                TimeSpan.FromMinutes(1)
            )
        );
        return task.GetAwaiter().GetResult();
    }

    /// <summary>
    /// The first calls, as many as "failures" says, return a network error. Their files are kept
    /// too, so Files counts attempts, not successes.
    /// </summary>
    private sealed class Storage(int failures) : IImageUploadRepository
    {
        public List<byte[]> Files { get; } = [];

        public Task<APIResponse> UploadImageAsync(string url, byte[] image, IProgress<float>? progress, CancellationToken cancellationToken)
        {
            Files.Add(image);
            return Task.FromResult(
                failures-- > 0 ? APIResponse.FromError(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError)) : APIResponse.Success
            );
        }
    }
}
