package example.deriri.app;

import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {}
