namespace Tesmira.Features.Tests;

public class OpenEyesTests
{
    /// <summary>The photo itself may take some more frames.</summary>
    [Fact]
    public void A_camera_that_is_pressed_in_a_blink_sees_open_eyes()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        var face = new SceneObject("Face").Add<IdleFace>();
        face.Motion.Where(motion => motion.Dictionary is not null)
            .Subscribe(motion => stage.Avatar.Controller.UpdateFacial(motion.Position, motion.Quaternion, motion.Dictionary));
        for (var blink = 0; blink < 5; blink++)
        {
            for (var frame = 0; !stage.Avatar.Controller.IsBlinking; frame++)
            {
                Assert.True(frame < 1000);
                stage.App.Frames(1);
            }
            stage.App.Finish(OpenEyes.WaitAsync(default));
            for (var frame = 0; frame < 10; frame++, stage.App.Frames(1))
                Assert.False(stage.Avatar.Controller.IsBlinking);
        }
    }
}
