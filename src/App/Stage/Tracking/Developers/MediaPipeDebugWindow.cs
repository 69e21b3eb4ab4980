/*
 * Puts the results for one camera image on the screen: Show hands image and landmarks to their
 * graphics and writes the figures as text.
 */
using Tesmira.Landmarks;

namespace Tesmira.Features;

/// <summary>Shows developers the camera's image, the landmarks in it, and the frame rates of both.</summary>
public sealed class MediaPipeDebugWindow : Component
{
    [Authored]
    private readonly TextureImage _screen;

    [Authored]
    private readonly LandmarkAnnotation _annotation;

    [Authored]
    private readonly TextGraphic _mediaPipeDebugText;

    public void Show(Texture? cameraImage, LandmarkResult landmarks, MediaPipeHeadSolver head, int fps, int cameraFps, NormalizedRect face)
    {
        _screen.Texture = cameraImage;
        _annotation.Landmarks = landmarks;
        // LandmarkAnnotation scales both axes by the width, so the shape must match the image for
        // the points to fit. The cast comes before the division, so that 640 by 480 gives 1.33,
        // not 1.
        _screen.Owner.Require<KeepAspect>().Ratio = (float)landmarks.Width / landmarks.Height;
        var size = new Vector2(face.Width ?? 0, face.Height ?? 0);
        _mediaPipeDebugText.Text = FormattableString.Invariant(
            $"MediaPipe Center:{head.FaceCenter:F2} Fps:{fps} Camera FPS:{cameraFps} faceSize:{size:F2} HeadRot:{head.HeadRotation.ToAngles():F0}"
        );
    }
}
