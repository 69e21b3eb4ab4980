namespace Tesmira.Avatars;

/// <summary>Packs a rotation into 32 bits: its three angles in whole degrees, cut off, not rounded.</summary>
public static class QuaternionCompress
{
    private const int QuantizeBits = 10;

    public static uint EncodeEuler(Quaternion rotation)
    {
        var angles = rotation.ToAngles();
        return (uint)angles.X | (uint)angles.Y << QuantizeBits | (uint)angles.Z << 2 * QuantizeBits;
    }

    public static Quaternion DecodeEuler(uint packed)
    {
        // Every device reads nine bits of the last angle, which is enough for 359.
        return Rotations.FromAngles(packed & 0x3FF, packed >> QuantizeBits & 0x3FF, packed >> 2 * QuantizeBits & 0x1FF);
    }
}
