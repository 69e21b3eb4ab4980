/*
 * Checks that the height of the picture follows from its width, as in 720 * 2400 / 1080 = 1600.
 */
namespace Tesmira.Core;

public class ScreenControllerTests
{
    [Theory]
    [InlineData(720, 1080, 2400, 1600)]
    [InlineData(540, 1080, 2340, 1170)]
    public void The_picture_keeps_the_shape_of_the_view(int width, int viewWidth, int viewHeight, int height) =>
        Assert.Equal((width, height), ScreenController.CalcResolution(width, (viewWidth, viewHeight)));
}
