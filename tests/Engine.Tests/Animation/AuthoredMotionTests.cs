/*
 * Writes a sign's template, controller, body, clips and sound group as XML files, creates the sign
 * and lets it run for a second. Each value checked afterwards comes by another route, such as a
 * clip in a subfolder, a clip inside the controller, a layer mask or a constraint, so a failing
 * line tells which reference was not resolved.
 */
namespace Engine.Tests;

public class AuthoredMotionTests
{
    [Fact]
    public void A_template_brings_its_controller_body_clips_and_sounds_from_files()
    {
        using var files = new AssetFolder()
            .With(
                "Sign.xml",
                """
                <Object name="Sign">
                  <Animator controller="SignRules" body="SignBody" />
                  <AudioSource group="Sounds/Bells" />
                  <ClipPlayer clips="Swing" playOnEnable="true" />
                  <Object name="Arm"><Object name="Board" /></Object>
                  <Object name="Chain" />
                  <Object name="Lamp">
                    <PositionConstraint><Sources><Item target="Arm/Board" weight="1" /></Sources></PositionConstraint>
                  </Object>
                </Object>
                """
            )
            .With(
                "SignRules.xml",
                """
                <AnimatorController>
                  <AnimationClip name="Up"><Track object="Board" member="Position" keys="0:0,3,0" /><Track object="Chain" member="Position" keys="0:9,9,9" /></AnimationClip>
                  <Layer name="Base"><State name="Rest" clip="Clips/Rest" /></Layer>
                  <Layer name="Arm" mask="LeftArm"><State name="Up" clip="Up" /></Layer>
                </AnimatorController>
                """
            )
            .With("Clips/Rest.xml", """<AnimationClip><Track object="Chain" member="Scale" keys="0:2,2,2" /></AnimationClip>""")
            .With(
                "Swing.xml",
                """<AnimationClip loop="true"><Track object="Arm" member="Angles" keys="0:0,0,0 1:0,0,90 2:0,0,0" /></AnimationClip>"""
            )
            .With("SignBody.xml", """<HumanBody><Bones><Item bone="LeftUpperArm" name="Arm" /></Bones></HumanBody>""")
            .With("Sounds/Bells.xml", "<AudioGroup />");
        using var app = files.Start();
        Assert.Empty(TemplateCheck.Run());

        var sign = App.Assets.Load<ObjectTemplate>("Sign")!.Create();
        // One second brings the looping Swing to its middle key, where Arm is turned by 90 degrees
        // about Z.
        app.Seconds(1);

        Assert.Equal(App.Audio.Group("Bells"), sign.Require<AudioSource>().Group);
        Assert.Equal(new Vector3(2), sign.Find("Chain")!.LocalScale);
        // Up also moves Chain to 9,9,9, but its layer is masked to the left arm, and Chain lies
        // outside it. Board lies below Arm and does move.
        Assert.Equal(Vector3.Zero, sign.Find("Chain")!.LocalPosition);
        Assert.Equal(3, sign.Find("Board")!.LocalPosition.Y);
        // Lamp follows Board, whose offset of 0,3,0 is turned by Arm's 90 degrees to -3,0,0. The
        // tolerance allows for a frame that doesn't land exactly on the key.
        Assert.Equal(-3, sign.Find("Lamp")!.Position.X, 0.01f);
    }
}
