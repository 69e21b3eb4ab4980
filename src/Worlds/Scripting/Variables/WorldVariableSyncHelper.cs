/*
 * Turns a boxed value into the message that WorldVariableSyncBase sends, and writes a received one
 * back into a box. One switch picks the field by the box's type, the other by its primitive type,
 * so a new type needs an arm in both. The version is stored here but applied by the caller.
 */
namespace Tesmira.Worlds;

/// <summary>Converts values to messages and back. For objects and lists, only the version is sent.</summary>
public static class WorldVariableSyncHelper
{
    public static Dunmere.WorldVariable CreateProtoWorldVariable(int version, IWorldBoxedValue value)
    {
        // Protobuf string fields reject null, so a null string is sent as "" and arrives as that.
        Dunmere.WorldVariable proto = value switch
        {
            WorldBoxedValue<int> box => new() { IntValue = box.Value },
            WorldBoxedValue<bool> box => new() { BoolValue = box.Value },
            WorldBoxedValue<float> box => new() { FloatValue = box.Value },
            WorldBoxedValue<string> box => new() { StringValue = box.Value ?? "" },
            WorldBoxedValue<Vector3> box => new() { Vector3Value = box.Value.ToWire() },
            WorldBoxedValue<Quaternion> box => new() { QuaternionEulerValue = box.Value.ToWire() },
            _ => new(),
        };
        // Set for all types, as receivers compare it with the version that an edit was based on.
        proto.Version = version;
        return proto;
    }

    /// <summary>Reads the field of the value's own type, whatever else the message carries.</summary>
    public static bool TrySetProtoWorldVariable(IWorldBoxedValue value, Dunmere.WorldVariable proto, out bool modified) =>
        value.GetPrimitiveType() switch
        {
            WorldPrimitiveType.Int => value.TrySetValue(proto.IntValue, out modified),
            WorldPrimitiveType.Bool => value.TrySetValue(proto.BoolValue, out modified),
            WorldPrimitiveType.Float => value.TrySetValue(proto.FloatValue, out modified),
            WorldPrimitiveType.String => value.TrySetValue(proto.StringValue, out modified),
            WorldPrimitiveType.Vector3 => value.TrySetValue(proto.Vector3Value.ToVector(), out modified),
            WorldPrimitiveType.Quaternion => value.TrySetValue(proto.QuaternionEulerValue.ToRotation(), out modified),
            _ => modified = false,
        };
}
