/*
 * Covers the life of a picture in memory: encoding, decoding, reporting broken files and halving
 * for smaller copies. Pixels are four bytes each, with the lowest row first.
 */
using Engine.Tests;

public class ImageTextureTests
{
    [Theory]
    [InlineData(ImageFormat.Png)]
    [InlineData(ImageFormat.WebP)]
    public void A_picture_comes_back_from_its_file_the_right_way_up(ImageFormat format)
    {
        var picture = new ImageTexture(1, 3);
        Convert.FromHexString("FF0000FF" + "00FF0080" + "0000FFFF").CopyTo(picture.Pixels);

        var again = ImageTexture.Decode(picture.Encode(format, quality: 100));

        Assert.Equal(["FF0000FF", "0000FFFF"], [again.At(0, 0), again.At(0, 2)]);
        // Byte 7 is the alpha of the second pixel, 1 * 4 + 3.
        Assert.Equal(0x80, again.Pixels[7]);
    }

    [Fact]
    public void Changing_a_picture_does_not_change_others_from_the_same_file()
    {
        using var app = TestApp.Start();
        var file = new ImageTexture(2, 2).Encode(ImageFormat.Png);
        var changed = ImageTexture.Decode(file);

        // If both decoded pictures shared their pixels, the second one would turn white as well.
        changed.Pixels.Fill(byte.MaxValue);

        Assert.Equal("FFFFFFFF", changed.At(0, 0));
        Assert.Equal("00000000", ImageTexture.Decode(file).At(0, 0));
    }

    [Fact]
    public void A_picture_is_not_decoded_before_its_pixels_are_needed()
    {
        using var app = TestApp.Start();
        var file = new ImageTexture(1024, 1024).Encode(ImageFormat.Png);
        var before = GC.GetAllocatedBytesForCurrentThread();

        var picture = ImageTexture.Decode(file);

        // The decoded pixels would take 1024 * 1024 * 4 bytes, about four million, far above this
        // limit. Reading a pixel afterwards makes the decoding happen.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 100_000);
        Assert.Equal((1024, 1024, "00000000"), (picture.Width, picture.Height, picture.At(9, 9)));
    }

    [Theory]
    [InlineData(0, "no PNG")]
    [InlineData(2000, "damaged")]
    public void A_file_that_is_no_whole_picture_is_reported_by_its_name(int length, string message)
    {
        var picture = new ImageTexture(64, 64);
        // Noise hardly compresses, so the file is longer than the 2000 bytes kept of it. The fixed
        // seed gives the same file in each run.
        new Random(1).NextBytes(picture.Pixels);
        using var files = new AssetFolder().With("Cake.png", picture.Encode(ImageFormat.Png)[..length]);
        using var app = files.Start();

        Assert.Null(App.Assets.Load<Texture>("Cake"));

        app.ExpectError("Cake.png: " + (length == 0 ? "This is " : "The picture is ") + message);
    }

    [Theory]
    [InlineData(2, 2, "00000000" + "040810FF" + "04080000" + "040810FF", "03060880")]
    [InlineData(3, 1, "10101010" + "30303030" + "FFFFFFFF", "20202020")]
    [InlineData(1, 2, "10101010" + "30303030", "20202020")]
    public void A_smaller_copy_averages_the_pixels(int width, int height, string pixels, string smaller)
    {
        var picture = Convert.FromHexString(pixels);

        // Source and target are the same array, so only its beginning holds the result. In the
        // first case alpha is 510 / 4 = 127.5, rounded up to 80 in hex. Of three columns the last
        // is dropped, and a side of 1 stays 1.
        Mipmaps.Halve(picture, width, height, picture);

        Assert.Equal(smaller, Convert.ToHexString(picture)[..smaller.Length]);
    }
}
