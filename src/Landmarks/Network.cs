using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using Microsoft.ML.OnnxRuntime;
using Microsoft.ML.OnnxRuntime.Tensors;

namespace Tesmira.Landmarks;

/// <summary>One model on the calling thread: crops a square out of a picture and runs on it, always in the same buffers.</summary>
internal sealed class Network : IDisposable
{
    private readonly InferenceSession _session;
    private readonly RunOptions _runOptions = new();
    private readonly float _black;
    private readonly float[] _crop;
    private readonly OrtValue[] _inputs;
    private readonly string[] _outputNames;
    private readonly OrtValue[] _outputs;

    /// <param name="black">The input for black, 0 or -1; white is 1.</param>
    /// <param name="outputs">The outputs to read; all when none is named.</param>
    public Network(string folder, string model, float black, params string[] outputs)
    {
        // The runtime would otherwise report its use to its maker, on some systems.
        OrtEnv.Instance().DisableTelemetryEvents();
        using var options = new SessionOptions { IntraOpNumThreads = 1, InterOpNumThreads = 1 };
        options.LogSeverityLevel = OrtLoggingLevel.ORT_LOGGING_LEVEL_ERROR;
        _session = new InferenceSession(Path.Combine(folder, model + ".onnx"), options);
        _black = black;
        Side = _session.InputMetadata[_session.InputNames[0]].Dimensions[1];
        _crop = new float[Side * Side * 3 + 1]; // each pixel is written with its alpha, which the next one overwrites
        _inputs = [OrtValue.CreateTensorValueFromMemory(OrtMemoryInfo.DefaultInstance, _crop.AsMemory(..^1), [1, Side, Side, 3])];
        _outputNames = outputs is [] ? [.. _session.OutputNames] : outputs;
        _outputs = Array.ConvertAll(_outputNames, Allocate);
    }

    public int Side { get; }

    /// <summary>An output of the last run.</summary>
    public Span<float> this[int output] => _outputs[output].GetTensorMutableDataAsSpan<float>();

    public static float Sigmoid(float logit) => 1 / (1 + MathF.Exp(-logit));

    public void Run(Picture picture, Roi roi)
    {
        Crop(picture, roi);
        _session.Run(_runOptions, _session.InputNames, _inputs, _outputNames, _outputs);
    }

    /// <summary>An output's points in the picture's pixels; their depth has the same scale.</summary>
    public Vector3[] Points(int output, int count, int stride, Roi roi)
    {
        var points = new Vector3[count];
        var toPicture = roi.FromCrop(Side);
        var values = this[output];
        for (var i = 0; i < count; i++)
            points[i] = new Vector3(Vector2.Transform(new Vector2(values[(i * stride)..]), toPicture), values[i * stride + 2] * roi.Size / Side);
        return points;
    }

    public void Dispose()
    {
        foreach (var value in _inputs.Concat(_outputs))
            value.Dispose();
        _runOptions.Dispose();
        _session.Dispose();
    }

    private OrtValue Allocate(string output) =>
        OrtValue.CreateAllocatedTensorValue(
            OrtAllocator.DefaultInstance,
            TensorElementType.Float,
            Array.ConvertAll(_session.OutputMetadata[output].Dimensions, size => (long)size)
        );

    /// <summary>Samples bilinearly; beyond the picture it is black.</summary>
    private void Crop(Picture picture, Roi roi)
    {
        var pixels = MemoryMarshal.Cast<byte, uint>(picture.Pixels);
        var width = picture.Width;
        var last = new Vector2(picture.Width - 1, picture.Height - 1);
        var toPicture = roi.FromCrop(Side) * (picture.Mirrored ? new Matrix3x2(-1, 0, 0, 1, width, 0) : Matrix3x2.Identity);
        var scale = (1 - _black) / 255;
        var black = new Vector4(_black);
        var next = 0;
        for (var row = 0; row < Side; row++)
        for (var column = 0; column < Side; column++, next += 3)
        {
            var at = Vector2.Transform(new Vector2(column + 0.5f, row + 0.5f), toPicture) - new Vector2(0.5f);
            var color = Vector4.Zero;
            if (at.X >= 0 && at.Y >= 0 && at.X < last.X && at.Y < last.Y)
            {
                var x = (int)at.X;
                var y = (int)at.Y;
                var upper = Vector4.Lerp(Unpack(pixels[y * width + x]), Unpack(pixels[y * width + x + 1]), at.X - x);
                var lower = Vector4.Lerp(Unpack(pixels[(y + 1) * width + x]), Unpack(pixels[(y + 1) * width + x + 1]), at.X - x);
                color = Vector4.Lerp(upper, lower, at.Y - y);
            }
            (color * scale + black).CopyTo(_crop, next);
        }
    }

    private static Vector4 Unpack(uint pixel) =>
        Vector128.ConvertToSingle(Vector128.WidenLower(Vector128.WidenLower(Vector128.CreateScalar(pixel).AsByte())).AsInt32()).AsVector4();
}
