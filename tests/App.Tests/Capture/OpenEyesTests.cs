namespace Tesmira.Features.Tests;

public class OpenEyesTests
{
    /// <summary>After being added, a face blinks for the first time.</summary>
    private const float SecondsToBlink = 1.5f;

    [Theory]
    [InlineData(SecondsToBlink - 0.1f)]
    [InlineData(SecondsToBlink + 0.06f)]
    public void A_camera_that_is_pressed_before_or_in_a_blink_sees_open_eyes(float pressedAt)
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var face = new SceneObject("Face").Add<IdleFace>();
        face.Motion.Where(motion => motion.Dictionary is not null)
            .Subscribe(motion => stage.Avatar.Controller.UpdateFacial(motion.Position, motion.Quaternion, motion.Dictionary));
        stage.App.Seconds(pressedAt);
        Assert.Equal(pressedAt > SecondsToBlink, stage.Avatar.Controller.IsBlinking);

        var waiting = OpenEyes.WaitAsync(default);
        // The camera always waits for the end of the next frame.
        stage.App.Frames(1);
        Assert.True(waiting.IsCompletedSuccessfully);
        // The photo itself may take that long on a busy machine.
        for (var frame = 0; frame < 60; frame++, stage.App.Frames(1))
            Assert.False(stage.Avatar.Controller.IsBlinking);
    }
}
