using Tesmira.Landmarks;

namespace Tesmira.Desktop;

/// <summary>What can be measured on one face, without knowing whose it is. Right and clockwise are as seen in the image.</summary>
/// <param name="Position">In heights of the image: right and down from its centre, then the distance between the eyes' outer corners.</param>
/// <param name="Angles">In degrees: down, right, clockwise.</param>
/// <param name="Lids">Height divided by width, of the eye on the right, which is the avatar's left one, and of the other.</param>
/// <param name="Gaze">Right and down, in widths of an eye.</param>
/// <param name="Mouth">In centimetres of a usual face: its width, how high its corners are, and the gap between the lips.</param>
internal readonly record struct FaceMeasures(Vector3 Position, Vector3 Angles, Vector2 Lids, Vector2 Gaze, Vector3 Mouth)
{
    private const float CentimetresAcrossEyes = 8.9f;

    public static FaceMeasures Of(Face face, int width, int height)
    {
        // Points of the face mesh: 234 and 454 are the temples, 33 and 263 the outer corners of the eyes, 133 and 362 the inner ones, 159 and 145
        // the lids of one eye, 386 and 374 those of the other, 468 and 473 the irises, 195 the ridge of the nose, 61 and 291 the corners of the mouth,
        // 0 and 17 its upper and lower edge, 13 and 14 the insides of the lips.
        var p = face.Points;

        // The head's axes, from points that no expression moves: temples, corners of the eyes, ridge of the nose.
        var right = Vector3.Normalize(p[454] - p[234] + p[263] - p[33]);
        var down = Vector3.Normalize(Vector3.Cross((p[454] + p[234]) / 2 - p[195], right));
        var nose = Vector3.Cross(down, right);
        var angles = new Vector3(MathF.Asin(nose.Y), MathF.Atan2(nose.X, -nose.Z), MathF.Atan2(right.Y, down.Y));
        var size = Distance(33, 263);
        var corners = Vector3.Dot(p[0] + p[17] - p[61] - p[291], down) / 2;
        return new FaceMeasures(
            new Vector3(face.Roi.Center - new Vector2(width, height) / 2, size) / height,
            Vector3.RadiansToDegrees(angles),
            new Vector2(Distance(386, 374) / Distance(362, 263), Distance(159, 145) / Distance(33, 133)),
            (Iris(468, 33, 133) + Iris(473, 362, 263)) / 2,
            new Vector3(Distance(61, 291), corners, Distance(13, 14)) * CentimetresAcrossEyes / size
        );

        float Distance(int a, int b) => Vector3.Distance(p[a], p[b]);

        Vector2 Iris(int iris, int corner, int otherCorner)
        {
            var offset = (p[iris] - (p[corner] + p[otherCorner]) / 2) / Distance(corner, otherCorner);
            return new Vector2(Vector3.Dot(offset, right), Vector3.Dot(offset, down));
        }
    }
}
