/*
 * Turns an animation of the file into a clip with one track per moved property, or one per blend
 * shape for weights. Read wraps Make, which collects the tracks of all channels; Tracks finds the
 * channel's node name, key times and interpolation, then reads and converts the values by path.
 * Key times are kept in the reader, so channels and clips that name the same accessor share them.
 */
namespace Engine;

/// <summary>Makes clips from a model's animations.</summary>
internal sealed class ModelClipReader(Model model)
{
    /// <summary>
    /// Key times by the index of their accessor.
    /// </summary>
    private readonly Dictionary<int, KeyTimes> _times = [];

    public AnimationClip Read(int index)
    {
        var source = model.Json.Animations[index];
        try
        {
            return Make(source, source.Name ?? $"Animation{index}");
        }
        catch (ArgumentException error)
        {
            // Keys out of order, or fewer values than times.
            throw new InvalidDataException($"Animation {index} cannot be played: {error.Message}", error);
        }
    }

    /// <summary>
    /// ToArray also runs the lazy iterator of BlendShapes here, so its errors still arise inside
    /// the try in Read.
    /// </summary>
    private AnimationClip Make(ModelAnimation source, string name) =>
        new(name, source.Channels.SelectMany(channel => Tracks(source, channel)).ToArray());

    private IEnumerable<AnimationTrack> Tracks(ModelAnimation animation, ModelChannel channel)
    {
        // A channel without a node moves nothing and gives no track.
        if (channel.Target.Node is not { } nodeIndex)
            return [];
        var name = ModelTree.NameOf(model.Json, nodeIndex);
        var keys = animation.Samplers.At(channel.Sampler, "sampler");
        // A missing or unknown interpolation counts as linear.
        var blend = keys.Interpolation switch
        {
            "STEP" => KeyInterpolation.Step,
            "CUBICSPLINE" => KeyInterpolation.Cubic,
            _ => KeyInterpolation.Linear,
        };
        if (!_times.TryGetValue(keys.Input, out var times))
        {
            times = new KeyTimes(model.Buffers.Numbers(keys.Input));
            _times.Add(keys.Input, times);
        }
        // Positions are mirrored and scales stay as they are. For rotations, mirroring the X axis
        // reverses the turns about Y and Z: (0, 0.7, 0, 0.7) becomes (0, -0.7, 0, 0.7). Other
        // paths are ignored.
        return channel.Target.Path switch
        {
            "translation" =>
            [
                Track(TrackKind.Position, buffers => Array.ConvertAll(buffers.Vectors3(keys.Output), value => new Vector4(Mirror.Point(value), 0))),
            ],
            "scale" => [Track(TrackKind.Scale, buffers => Array.ConvertAll(buffers.Vectors3(keys.Output), value => new Vector4(value, 0)))],
            "rotation" =>
            [
                Track(
                    TrackKind.Rotation,
                    buffers => Array.ConvertAll(buffers.Vectors4(keys.Output), value => value with { Y = -value.Y, Z = -value.Z })
                ),
            ],
            "weights" => BlendShapes(),
            _ => [],
        };

        AnimationTrack Track(TrackKind kind, Func<ModelBuffers, Vector4[]> read) =>
            new(new TrackTarget(name, kind), times, read(model.Buffers), blend);

        // For each key, the file stores the weights of all shapes together.
        IEnumerable<AnimationTrack> BlendShapes()
        {
            var shapes = model.MeshAt(model.Json.Nodes[nodeIndex].Mesh ?? -1).BlendShapes;
            var weights = model.Buffers.Numbers(keys.Output);
            // With no shapes the body never runs, so the division by their number is not reached.
            for (var shape = 0; shape < shapes.Count; shape++)
            {
                // With 2 shapes and 6 weights each shape gets 3 values; shape 1 takes weights 1, 3
                // and 5. They are scaled by 100, so 0.5 becomes 50.
                var values = new Vector4[weights.Length / shapes.Count];
                for (var i = 0; i < values.Length; i++)
                    values[i].X = weights[i * shapes.Count + shape] * 100;
                yield return new AnimationTrack(new TrackTarget(name, TrackKind.BlendShape, shapes[shape].Name), times, values, blend);
            }
        }
    }
}
